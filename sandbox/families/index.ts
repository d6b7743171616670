import type { Route } from '../router.ts'
import { authCalls } from './auth.ts'
import { dailyReviewCalls } from './dailyReview.ts'
import { earningCalls } from './earnings.ts'
import { exchangeCalls } from './exchange.ts'
import { favouriteCalls } from './favourites.ts'
import { marketCalls } from './market.ts'
import { performanceCalls } from './performance.ts'
import { pictureCalls } from './pictures.ts'
import { positionCalls } from './positions.ts'
import { recordCalls } from './records.ts'
import { strategyCalls } from './strategies.ts'
import { strategyRunCalls } from './strategyRuns.ts'

/** Every call that the sandbox answers. */
export const families: Route[] = [
  ...authCalls,
  ...dailyReviewCalls,
  ...earningCalls,
  ...exchangeCalls,
  ...favouriteCalls,
  ...marketCalls,
  ...performanceCalls,
  ...pictureCalls,
  ...positionCalls,
  ...recordCalls,
  ...strategyCalls,
  ...strategyRunCalls,
]
