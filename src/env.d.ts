/// <reference types="vite/client" />

interface ImportMetaEnv {
  /** Origin of the service's REST API; "{origin}" stands for the address that the app is served from. */
  readonly API_BASE_URL?: string
  readonly WS_BASE_URL?: string
  readonly BG_MARKET_WS_URL?: string
  /** Hosts of the service's own pictures, with commas between them; the app fetches those from the API's host. */
  readonly TORVANE_ASSET_HOSTS?: string
  /** Hosts besides the API's that update packages may come from, with commas between them. */
  readonly TORVANE_UPDATE_HOSTS?: string
  /** Of the e-mail addresses that the service makes up for accounts without one; lower case. */
  readonly TORVANE_GENERATED_EMAIL_DOMAIN?: string
  /** The operator's fields of the user agreement: a JSON record from each marked text to what stands there. */
  readonly TORVANE_AGREEMENT_FIELDS?: string
  /** Folder of the manual's pictures, where the operator keeps his own. */
  readonly TORVANE_TUTORIAL_IMAGES?: string
  /** Where support can be reached besides the app: an https address, and an e-mail address. */
  readonly TORVANE_SUPPORT_LINK?: string
  readonly TORVANE_SUPPORT_EMAIL?: string
  /** Secrets of the carrier's one-tap sign-in, on iOS and elsewhere. Without one there is no such sign-in. */
  readonly TORVANE_CARRIER_SECRET_IOS?: string
  readonly TORVANE_CARRIER_SECRET?: string
}

declare module 'virtual:texts' {
  /** Where the texts of each language lie. */
  const addresses: Record<'zh-Hans' | 'en', string>
  export default addresses
}
