import type { Plugin } from 'vite'

/** Puts the service's sandbox into the web server, in development and for the built app. */
export function sandboxPlugin(): Plugin {
  return { name: 'torvane-sandbox' }
}
