import type { CarrierAuth } from './carrierAuth'
import type { Speech } from './speech'

export interface InstalledPackage {
  path: string
  /** SHA-256 of the file, as 64 lower-case hexadecimal digits. */
  sha256: string
}

/** Installs a new version of the app. Its promises reject with the phone's own words. */
export interface Installer {
  /**
   * Saves a package among the app's own files, and reports how much of it has arrived, from 0 to 1. Doesn't follow
   * redirects to another host.
   */
  download(url: string, fileName: string, onProgress: (share: number) => void): Promise<InstalledPackage>
  install(path: string, options: { force?: boolean }): Promise<void>
  restart(): void
  /** Whether the user lets this app install others; null when the phone can't tell. */
  canInstallPackages(): Promise<boolean | null>
  openInstallSettings(): void
}

/** A vendor's service that sends login codes to numbers of mainland China. */
export interface SmsCodes {
  /** Resolves once the code is on its way to this national number. */
  getCode(number: string): Promise<void>
}

/** The phone's side of the app. It puts this record into the window before the app starts. Browsers have none. */
export interface Shell {
  version?: string
  versionCode?: number
  /** The phone's own id for this app. */
  deviceId?: string
  closeSplashScreen?(): void
  setStatusBar?(look: { text: 'dark' | 'light'; background: string }): void
  installer?: Installer
  /**
   * Shows a page from outside in a web view above the app, under this title. Back goes through the pages that the user
   * has opened there, then closes it. Resolves once it is closed.
   */
  openWebView?(url: string, title: string): Promise<void>
  /** Rejects if the user doesn't let the app use the album. */
  saveToAlbum?(picture: Blob, fileName: string): Promise<void>
  /** Reads a text aloud with the phone's own voice; rejects with a `NoVoiceError` if the user hasn't allowed that. */
  speak?(text: string, language: string): Promise<Speech>
  /** Sends a request around the web view, for answers in pieces, which the view can't handle. */
  fetch?: typeof fetch
  carrierAuth?: CarrierAuth
  smsCodes?: SmsCodes
}

declare global {
  interface Window {
    torvaneShell?: Shell
  }
}

export const getShell = (): Shell | null => window.torvaneShell ?? null
