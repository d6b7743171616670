/** What the carrier's service reports. It can hold the login token, so only its code may be logged. */
export interface CarrierReply {
  resultCode?: unknown
  token?: unknown
  msg?: unknown
  result?: unknown
}

export interface CarrierListeners {
  /** The page has opened, the number is confirmed, or something went wrong. */
  reply(reply: CarrierReply): void
  /** The user has tapped something on the carrier's page. */
  tap(reply: CarrierReply): void
}

/** The mobile carrier confirms the phone's own number on its own page, so that nobody has to type a code. */
export interface CarrierAuth {
  setSecret(secret: string): Promise<void>
  checkEnv(): Promise<CarrierReply>
  /** Loads the carrier's page ahead. Times are in ms. */
  prefetch(patience: number): Promise<CarrierReply>
  /** Opens the page in this look; rejects when it can't even try. */
  getToken(patience: number, look: object, listeners: CarrierListeners): Promise<void>
  close(): Promise<void>
}
