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
  /** Domain of the e-mail addresses that the service makes up for accounts without one; lower case. */
  readonly TORVANE_GENERATED_EMAIL_DOMAIN?: string
  /** The operator's fields in the user agreement: a JSON record from each marked text to its replacement. */
  readonly TORVANE_AGREEMENT_FIELDS?: string
  /** "true" in what `npm start`, `npm run dev` and `npm test` build: it has the pages for developers. */
  readonly TORVANE_FOR_DEVELOPERS?: string
  /** Folder with the operator's own pictures for the manual. */
  readonly TORVANE_TUTORIAL_IMAGES?: string
  /** Other ways to reach support: an https address and an e-mail address. */
  readonly TORVANE_SUPPORT_LINK?: string
  readonly TORVANE_SUPPORT_EMAIL?: string
  /** IP address that the service calls Bitget from, for the whitelists of the users' keys. */
  readonly TORVANE_SERVICE_ADDRESS?: string
  /** Secrets for the mobile carrier's one-tap sign-in, on iOS and elsewhere. Without a secret, it isn't offered. */
  readonly TORVANE_CARRIER_SECRET_IOS?: string
  readonly TORVANE_CARRIER_SECRET?: string
}

declare module 'virtual:texts' {
  /** Where the texts of each language lie. */
  const addresses: Record<'zh-Hans' | 'en', string>
  export default addresses
}
