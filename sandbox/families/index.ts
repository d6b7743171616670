import type { Route } from '../router.ts'
import { activityCalls } from './activities.ts'
import { addressCalls } from './addresses.ts'
import { aiStrategyCalls } from './aiStrategies.ts'
import { appCalls } from './app.ts'
import { assistantCalls } from './assistant.ts'
import { authCalls } from './auth.ts'
import { authoringCalls } from './authoring.ts'
import { backtestCalls } from './backtests.ts'
import { bitgetAccountCalls } from './bitgetAccounts.ts'
import { bitgetCatalogueCalls } from './bitgetCatalogues.ts'
import { bitgetInstanceCalls } from './bitgetInstances.ts'
import { bitgetPlazaCalls } from './bitgetPlaza.ts'
import { bitgetPortfolioCalls } from './bitgetPortfolio.ts'
import { bitgetRecordCalls } from './bitgetRecords.ts'
import { bitgetSignalCalls } from './bitgetSignals.ts'
import { campaignCalls } from './campaign.ts'
import { dailyReviewCalls } from './dailyReview.ts'
import { earningCalls } from './earnings.ts'
import { exchangeCalls } from './exchange.ts'
import { favouriteCalls } from './favourites.ts'
import { filterCalls } from './filters.ts'
import { growthCalls } from './growth.ts'
import { helpCalls } from './help.ts'
import { marketCalls } from './market.ts'
import { marketplaceCalls } from './marketplace.ts'
import { martingaleCalls } from './martingale.ts'
import { messageCalls } from './messages.ts'
import { newsCalls } from './news.ts'
import { optimisationCalls } from './optimisation.ts'
import { partnerCalls } from './partners.ts'
import { performanceCalls } from './performance.ts'
import { pictureCalls } from './pictures.ts'
import { plazaCalls } from './plaza.ts'
import { positionCalls } from './positions.ts'
import { promotionCalls } from './promotions.ts'
import { rangeGridCalls } from './rangeGrid.ts'
import { recordCalls } from './records.ts'
import { signalCalls } from './signals.ts'
import { strategyCalls } from './strategies.ts'
import { strategyRunCalls } from './strategyRuns.ts'
import { supportCalls } from './support.ts'
import { surveyCalls } from './survey.ts'
import { taskActivityCalls } from './taskActivities.ts'
import { weexOrderCalls } from './weexOrders.ts'

/** Every call that the sandbox answers. */
export const families: Route[] = [
  ...activityCalls,
  ...addressCalls,
  ...aiStrategyCalls,
  ...appCalls,
  ...assistantCalls,
  ...authCalls,
  ...authoringCalls,
  ...backtestCalls,
  ...bitgetAccountCalls,
  ...bitgetCatalogueCalls,
  ...bitgetInstanceCalls,
  ...bitgetPlazaCalls,
  ...bitgetPortfolioCalls,
  ...bitgetRecordCalls,
  ...bitgetSignalCalls,
  ...campaignCalls,
  ...dailyReviewCalls,
  ...earningCalls,
  ...exchangeCalls,
  ...favouriteCalls,
  ...filterCalls,
  ...growthCalls,
  ...helpCalls,
  ...marketCalls,
  ...marketplaceCalls,
  ...martingaleCalls,
  ...messageCalls,
  ...newsCalls,
  ...optimisationCalls,
  ...partnerCalls,
  ...performanceCalls,
  ...pictureCalls,
  ...plazaCalls,
  ...positionCalls,
  ...weexOrderCalls,
  ...promotionCalls,
  ...rangeGridCalls,
  ...recordCalls,
  ...signalCalls,
  ...strategyCalls,
  ...strategyRunCalls,
  ...supportCalls,
  ...surveyCalls,
  ...taskActivityCalls,
]
