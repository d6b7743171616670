import type { CarrierAuth } from './carrierAuth'
import type { Speech } from './speech'

export interface InstalledPackage {
  path: string
  /** SHA-256 of the file, as 64 lower-case hexadecimal digits. */
  sha256: string
}

/** Brings a new version of the app onto the phone. Its promises reject with what the phone says. */
export interface Installer {
  /**
   * Keeps a package among the app's own files; tells how much of it has come, from 0 to 1. Follows no redirect to
   * another host.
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

/**
 * The phone's own side of the app, which puts this record into the window before the app starts. A browser has
 * none.
 */
export interface Shell {
  version?: string
  versionCode?: number
  /** The phone's own id for this app. */
  deviceId?: string
  closeSplashScreen?(): void
  setStatusBar?(look: { text: 'dark' | 'light'; background: string }): void
  installer?: Installer
  /**
   * Shows a page from outside in a web view above the app, under this title. Back walks through what the user has
   * opened there, then closes it. Resolves when it is closed.
   */
  openWebView?(url: string, title: string): Promise<void>
  /** Rejects when the user doesn't let the app into his album. */
  saveToAlbum?(picture: Blob, fileName: string): Promise<void>
  /** Reads a text aloud with the phone's own voice; rejects with a `NoVoiceError` where the user hasn't allowed it. */
  speak?(text: string, language: string): Promise<Speech>
  /** Sends a request past the web view, for answers in pieces that the view can't take. */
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
