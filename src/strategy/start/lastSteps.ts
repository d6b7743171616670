/** What a start needs once the user has agreed: the line may be down by then, so this is loaded before. */
export { passLastGates, readForLastGates } from './lastGates'
export { followLost, leaveLost, tellAfterClosing } from './lostStart'
