import { ref } from 'vue'

const count = ref(0)

/**
 * Changes each time something was done with one of the user's strategies, at either exchange. What they earn and hold
 * is `outdatedBy` it, and so is the worth of the accounts.
 */
export const strategyDeeds = () => count.value

export const noteStrategyDeed = () => void count.value++
