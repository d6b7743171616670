export type Attempt = ReturnType<typeof beginAttempt>

/**
 * Something that moves money, from the user's tap until it is sent. What leads to that may take long: until then, he can
 * call it off.
 */
export function beginAttempt() {
  let state: 'open' | 'sent' | 'off' = 'open'
  let isLeft = false
  let end: () => void
  const isOff = new Promise<undefined>((resolve) => (end = () => resolve(undefined)))

  return {
    isOpen: () => state !== 'off',
    /** Ask it right before sending. False if it was called off: then nothing may be sent. */
    maySend(): boolean {
      if (state === 'open') state = 'sent'
      return state === 'sent'
    },
    /** The user didn't wait for it: then a message has to say what it is about. */
    isLeft: () => isLeft,
    /** True if that is in time: then nothing was sent, and nothing will be. */
    callOff(): boolean {
      isLeft = true
      if (state === 'open') state = 'off'
      if (state === 'off') end()
      return state === 'off'
    },
    /** What comes of its steps, or undefined as soon as it is called off. */
    run: <Result>(steps: Promise<Result>): Promise<Result | undefined> => Promise.race([steps, isOff]),
  }
}
