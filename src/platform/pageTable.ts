/**
 * Holds the app's pages as one object, from path to settings, and derives from its keys both the
 * types for addresses and the check at run time. A path written in code is checked by the compiler
 * through `PagePath` and `PageUrl`; an address that arrives as plain text has to pass
 * `readPageUrl`, which looks it up in the same object. An entry added or removed therefore changes
 * both at once. The settings are only recorded here, and nothing in this module acts on them.
 */
interface PageInfo {
  /** A catalogue key, or a text that shows as it is. */
  title: string
  /** It is useless without a login: users who aren't signed in go there first. */
  login?: true
  /** Whether the floating assistant button shows. It stays away from where users sign in, are assessed or get help. */
  assistant?: false
  /** It slides in from the left, where its button is, and not from the right. */
  fromLeft?: true
  /** The exchange that the page is about, wherever the user trades: the page has its colours. */
  venue?: 'weex' | 'bitget'
  /** It is about the strategy in its address, one of the user's own or of the plaza. If that is gone, it leads there. */
  strategy?: 'own' | 'plaza'
}

/**
 * Returns its argument untouched; it exists for the type checker. `Path` is inferred from the
 * keys, so they stay a union of literal paths, while each value is checked as a `PageInfo`. With a
 * plain `Record<string, PageInfo>` annotation the keys would widen to `string`, and `PagePath`
 * would accept any text. Since the values have the type `PageInfo`, an optional setting such as
 * `venue` can be read on every entry, also where it is left out. A key that doesn't begin with
 * `/pages/` fails to compile.
 */
const table = <Path extends `/pages/${string}`>(pages: Record<Path, PageInfo>) => pages

/** All pages of the app. */
export const PAGES = table({
  '/pages/index/index': { title: 'page.index.home' },
  '/pages/index/assistant': { title: 'page.index.assistant', assistant: false },
  '/pages/index/search': { title: 'page.index.search' },
  '/pages/login/index': { title: 'page.auth.login', assistant: false },
  '/pages/register/index': { title: 'page.auth.register', assistant: false },
  '/pages/agreement/user-risk': { title: 'page.agreement.userRisk' },
  '/pages/forgot-password/index': { title: 'page.auth.forgotPassword' },
  '/pages/first-login/index': { title: 'page.auth.firstLogin', login: true },
  '/pages/set-password/index': { title: 'page.auth.setPassword', login: true, assistant: false },
  '/pages/assessment/question': { title: 'page.assessment.question', assistant: false },
  '/pages/assessment/loading': { title: 'page.assessment.loading', login: true, assistant: false },
  '/pages/assessment/result': { title: 'page.assessment.result', login: true, assistant: false },
  '/pages/strategy/index': { title: 'page.strategy.index' },
  '/pages/strategy/personal-strategy': { title: 'page.strategy.personal' },
  '/pages/strategy/detail': { title: 'index_index_pages_text6', venue: 'weex', strategy: 'plaza' },
  '/pages/strategy/my-strategy-detail': {
    title: 'page.strategy.myDetail',
    venue: 'weex',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/detail-bg': { title: 'page.strategy.detailBg', venue: 'bitget', login: true },
  '/pages/strategy/my-strategy-detail-bg': {
    title: 'page.strategy.myStrategyDetailBg',
    venue: 'bitget',
    login: true,
  },
  '/pages/strategy/bitget-instance-records': {
    title: 'page.strategy.bitgetInstanceRecords',
    venue: 'bitget',
    login: true,
  },
  '/pages/strategy/martingale-edit': {
    title: 'page.strategy.martingaleEdit',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/range-grid-edit': {
    title: '双向区间配置',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/range-grid-backtest': {
    title: '区间事件回测',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/recent-trades': { title: 'page.strategy.recentTrades', strategy: 'plaza' },
  '/pages/strategy/position-profits': { title: 'page.strategy.positionProfits' },
  '/pages/strategy/guide': { title: 'page.strategy.guide', assistant: false },
  '/pages/strategy/start-strategy': {
    title: 'page.strategy.start',
    venue: 'weex',
    login: true,
    strategy: 'plaza',
  },
  '/pages/strategy/create-strategy': {
    title: 'page.strategy.create',
    venue: 'weex',
    login: true,
    strategy: 'plaza',
  },
  '/pages/strategy/edit-strategy': {
    title: 'page.strategy.edit',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/import-pine': { title: 'page.strategy.importPine', login: true },
  '/pages/strategy/backtest': { title: 'page.strategy.backtest', login: true, strategy: 'own' },
  '/pages/strategy/backtest-history': {
    title: 'page.strategy.backtestHistory',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/backtest-result': { title: 'page.strategy.backtestResult', login: true, strategy: 'own' },
  '/pages/strategy/signal-records': { title: 'page.strategy.signalRecords', login: true, strategy: 'own' },
  '/pages/strategy/backtest-signals': {
    title: 'page.strategy.backtestSignals',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/sharing-strategy': {
    title: 'page.strategy.sharingStrategy',
    login: true,
    strategy: 'own',
  },
  '/pages/strategy/sharing-strategy-grants': {
    title: 'page.strategy.sharingStrategyGrants',
    login: true,
    strategy: 'own',
  },
  '/pages/market/index': { title: 'page.market.index' },
  '/pages/market/detail': { title: 'page.market.detail' },
  '/pages/market-news/index': { title: 'page.marketNews.index' },
  '/pages/market-news/article': { title: 'page.marketNews.article' },
  '/pages/webview/index': { title: 'page.webview.index' },
  '/pages/activity/index': { title: 'page.activity.index' },
  '/pages/activity/detail': { title: 'page.activity.detail' },
  '/pages/activity/tasks': { title: 'page.activity.tasks' },
  '/pages/campaign/first-run/index': { title: 'page.campaign.firstRun', venue: 'weex' },
  '/pages/banner-article/index': { title: 'page.bannerArticle.index' },
  '/pages/mine/index': { title: 'page.mine.index' },
  '/pages/mine/personal-center': { title: 'page.mine.personalCenter', fromLeft: true },
  '/pages/mine/favorites': { title: 'mine.favorites.title', venue: 'weex', login: true },
  '/pages/mine/address-list': { title: 'page.mine.addressList', login: true },
  '/pages/mine/address-edit': { title: 'page.mine.addressEdit', login: true },
  '/pages/mine/tutorial': { title: 'mine.usageTutorial.title' },
  '/pages/mine/tutorial-quick': { title: '新手快速上手' },
  '/pages/mine/tutorial-videos': { title: 'mine.usageTutorial.title' },
  '/pages/mine/tutorial-video': { title: 'mine.usageTutorial.title' },
  '/pages/mine/settings': { title: 'page.mine.settings' },
  '/pages/mine/partner-apply': { title: 'page.mine.partnerApply' },
  '/pages/mine/profile': { title: 'page.mine.profile', login: true },
  '/pages/mine/notification-settings': { title: 'page.mine.notificationSettings', login: true },
  '/pages/mine/change-password': { title: 'page.mine.changePassword', login: true },
  '/pages/mine/message-center': { title: 'page.mine.messageCenter', login: true },
  '/pages/mine/message-detail': { title: 'page.mine.messageDetail', login: true },
  '/pages/mine/help-center': { title: 'page.mine.helpCenter' },
  '/pages/mine/customer-service': { title: 'page.mine.customerService', assistant: false },
  '/pages/mine/about-us': { title: 'page.mine.aboutUs' },
  '/pages/mine/feedback': { title: 'page.mine.feedback' },
  '/pages/mine/positions': { title: 'page.mine.positions', venue: 'weex' },
  '/pages/mine/bitget-positions': { title: 'page.mine.positions', venue: 'bitget', login: true },
  '/pages/mine/bitget-audit-logs': { title: 'page.mine.auditLogs', venue: 'bitget', login: true },
  '/pages/mine/pnl-analysis': { title: 'page.mine.pnlAnalysis', venue: 'weex' },
  '/pages/mine/yesterday-orders': { title: 'page.mine.yesterdayOrders', venue: 'weex' },
  '/pages/mine/order-detail': { title: 'page.mine.orderDetail', venue: 'weex' },
  '/pages/growth/index': { title: 'page.growth.index' },
  '/pages/growth/ai-tutorial': { title: 'page.growth.aiTutorial' },
  '/pages/growth/leaderboard': { title: 'page.growth.leaderboard' },
  // For developers of the app. A build for users doesn't have these pages.
  '/pages/dev/charts': { title: 'Charts' },
  '/pages/dev/shell': { title: 'Shell' },
  '/pages/dev/ui': { title: 'Building blocks' },
})

/**
 * The union of the table's keys. Renaming or removing an entry makes typed uses of the old path
 * fail to compile, but not text that only arrives at run time. `PageUrl` builds on this and checks
 * only the part before the question mark: '/pages/market/detail?pair=X' fits, and so would any
 * other query.
 */
export type PagePath = keyof typeof PAGES
/** A page's path, with or without a query. */
export type PageUrl = PagePath | `${PagePath}?${string}`

/** An address from the service or from storage; null when the app has no such page. */
export function readPageUrl(address: string): PageUrl | null {
  // Only the part before the first question mark decides. '/pages/gone?next=/pages/market/index'
  // gives '/pages/gone', so a known page inside the query doesn't make the address known. Without
  // a question mark the whole address is the path, and an empty address gives an empty path, which
  // is no key. A fragment isn't cut off: '/pages/market/index#top' is looked up with its '#top'
  // and gives null.
  const path = address.split('?', 1)[0] ?? ''
  // Looks at own keys only; the `in` operator would also find inherited names such as 'toString'.
  // The match is exact, so a host in front, a trailing slash or a capital letter gives null,
  // whereas `place` in pages.ts lowers the case and drops one trailing slash. Callers that accept
  // looser forms have to rewrite them first, as `findLinkedPage` does. The cast rests on this
  // lookup. The address is returned whole, with its query neither checked nor decoded.
  return Object.hasOwn(PAGES, path) ? (address as PageUrl) : null
}
