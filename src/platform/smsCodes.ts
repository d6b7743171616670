/** A vendor's service that sends login codes to numbers of mainland China. */
export interface SmsCodes {
  /** Resolves once the code is sent to this national number. */
  getCode(number: string): Promise<void>
}

let service: SmsCodes | null = null

/** Null in a browser, and on a phone whose shell has installed none. */
export const getSmsCodes = () => service

/** For the phone's shell, before the app starts. */
export function installSmsCodes(codes: SmsCodes | null): void {
  service = codes
}
