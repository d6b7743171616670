/**
 * A web page in a frame puts its steps into the browser's one history, where only their number shows. So back can
 * take them one by one, and knows when none is left.
 */
export function followEmbeddedHistory() {
  let lengthBefore = Infinity
  let stepsBack = 0
  let goingBack = false

  return {
    /** The frame has loaded something. */
    noteLoad(): void {
      lengthBefore = Math.min(lengthBefore, window.history.length)
      // A new step drops those that were taken back.
      if (!goingBack) stepsBack = 0
      goingBack = false
    },

    /** Takes one step back in the frame; false when there is none. */
    stepBack(): boolean {
      if (window.history.length - lengthBefore <= stepsBack) return false
      stepsBack++
      goingBack = true
      window.history.back()
      return true
    },
  }
}
