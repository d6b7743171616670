import { testStrategy } from '@/strategy/backtest/testStrategy'
import { openEditor } from '@/strategy/editing/openEditor'
import { ownStrategy } from '@/strategy/own/ownStrategy'

export { goToRun } from './goToRun'

/** Everything that users do with their own strategies from their cards, except starting them. */
export const ownDeeds = { ...ownStrategy, edit: openEditor, backtest: testStrategy }
