interface Connection {
  type?: string
  effectiveType?: string
}

/** "none" without a network, otherwise the phone's word for its kind; never empty. */
export function getNetworkType(): string {
  if (!navigator.onLine) return 'none'
  const { connection } = navigator as Navigator & { connection?: Connection }
  return (connection?.type ?? connection?.effectiveType ?? 'unknown').toLowerCase()
}

export const isOnline = () => navigator.onLine

/** Runs something each time the network comes back, until the returned function is called. */
export function onOnline(run: () => void): () => void {
  window.addEventListener('online', run)
  return () => window.removeEventListener('online', run)
}
