import type { Route } from '../router.ts'
import { activityCalls } from './activities.ts'
import { appCalls } from './app.ts'
import { authCalls } from './auth.ts'
import { campaignCalls } from './campaign.ts'
import { dailyReviewCalls } from './dailyReview.ts'
import { earningCalls } from './earnings.ts'
import { exchangeCalls } from './exchange.ts'
import { favouriteCalls } from './favourites.ts'
import { marketCalls } from './market.ts'
import { messageCalls } from './messages.ts'
import { newsCalls } from './news.ts'
import { performanceCalls } from './performance.ts'
import { pictureCalls } from './pictures.ts'
import { positionCalls } from './positions.ts'
import { promotionCalls } from './promotions.ts'
import { recordCalls } from './records.ts'
import { strategyCalls } from './strategies.ts'
import { strategyRunCalls } from './strategyRuns.ts'
import { surveyCalls } from './survey.ts'
import { taskActivityCalls } from './taskActivities.ts'

/** Every call that the sandbox answers. */
export const families: Route[] = [
  ...activityCalls,
  ...appCalls,
  ...authCalls,
  ...campaignCalls,
  ...dailyReviewCalls,
  ...earningCalls,
  ...exchangeCalls,
  ...favouriteCalls,
  ...marketCalls,
  ...messageCalls,
  ...newsCalls,
  ...performanceCalls,
  ...pictureCalls,
  ...positionCalls,
  ...promotionCalls,
  ...recordCalls,
  ...strategyCalls,
  ...strategyRunCalls,
  ...surveyCalls,
  ...taskActivityCalls,
]
