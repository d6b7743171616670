import type { Component } from 'vue'
import HomePage from '@/pages/index/index/HomePage.vue'

/** The pages of the app: route path and title, a catalogue key or, on three pages, a Chinese text. */
const TITLES: Record<string, string> = {
  'pages/index/index': 'page.index.home',
  'pages/index/assistant': 'page.index.assistant',
  'pages/index/search': 'page.index.search',
  'pages/login/index': 'page.auth.login',
  'pages/register/index': 'page.auth.register',
  'pages/agreement/user-risk': 'page.agreement.userRisk',
  'pages/forgot-password/index': 'page.auth.forgotPassword',
  'pages/first-login/index': 'page.auth.firstLogin',
  'pages/set-password/index': 'page.auth.setPassword',
  'pages/assessment/question': 'page.assessment.question',
  'pages/assessment/loading': 'page.assessment.loading',
  'pages/assessment/result': 'page.assessment.result',
  'pages/strategy/index': 'page.strategy.index',
  'pages/strategy/personal-strategy': 'page.strategy.personal',
  'pages/strategy/detail': 'page.strategy.detail',
  'pages/strategy/my-strategy-detail': 'page.strategy.myDetail',
  'pages/strategy/detail-bg': 'page.strategy.detailBg',
  'pages/strategy/my-strategy-detail-bg': 'page.strategy.myStrategyDetailBg',
  'pages/strategy/bitget-instance-records': 'page.strategy.bitgetInstanceRecords',
  'pages/strategy/martingale-edit': 'page.strategy.martingaleEdit',
  'pages/strategy/range-grid-edit': '双向区间配置',
  'pages/strategy/range-grid-backtest': '区间事件回测',
  'pages/strategy/recent-trades': 'page.strategy.recentTrades',
  'pages/strategy/position-profits': 'page.strategy.positionProfits',
  'pages/strategy/guide': 'page.strategy.guide',
  'pages/strategy/start-strategy': 'page.strategy.start',
  'pages/strategy/create-strategy': 'page.strategy.create',
  'pages/strategy/edit-strategy': 'page.strategy.edit',
  'pages/strategy/import-pine': 'page.strategy.importPine',
  'pages/strategy/backtest': 'page.strategy.backtest',
  'pages/strategy/backtest-history': 'page.strategy.backtestHistory',
  'pages/strategy/backtest-result': 'page.strategy.backtestResult',
  'pages/strategy/signal-records': 'page.strategy.signalRecords',
  'pages/strategy/backtest-signals': 'page.strategy.backtestSignals',
  'pages/strategy/sharing-strategy': 'page.strategy.sharingStrategy',
  'pages/strategy/sharing-strategy-grants': 'page.strategy.sharingStrategyGrants',
  'pages/market/index': 'page.market.index',
  'pages/market/detail': 'page.market.detail',
  'pages/market-news/index': 'page.marketNews.index',
  'pages/market-news/article': 'page.marketNews.article',
  'pages/webview/index': 'page.webview.index',
  'pages/activity/index': 'page.activity.index',
  'pages/activity/detail': 'page.activity.detail',
  'pages/activity/tasks': 'page.activity.tasks',
  'pages/campaign/first-run/index': 'page.campaign.firstRun',
  'pages/banner-article/index': 'page.bannerArticle.index',
  'pages/mine/index': 'page.mine.index',
  'pages/mine/personal-center': 'page.mine.personalCenter',
  'pages/mine/favorites': 'mine.favorites.title',
  'pages/mine/address-list': 'page.mine.addressList',
  'pages/mine/address-edit': 'page.mine.addressEdit',
  'pages/mine/tutorial': 'mine.usageTutorial.title',
  'pages/mine/tutorial-quick': '新手快速上手',
  'pages/mine/tutorial-videos': 'mine.usageTutorial.title',
  'pages/mine/tutorial-video': 'mine.usageTutorial.title',
  'pages/mine/settings': 'page.mine.settings',
  'pages/mine/partner-apply': 'page.mine.partnerApply',
  'pages/mine/profile': 'page.mine.profile',
  'pages/mine/notification-settings': 'page.mine.notificationSettings',
  'pages/mine/change-password': 'page.mine.changePassword',
  'pages/mine/message-center': 'page.mine.messageCenter',
  'pages/mine/message-detail': 'page.mine.messageDetail',
  'pages/mine/help-center': 'page.mine.helpCenter',
  'pages/mine/customer-service': 'page.mine.customerService',
  'pages/mine/about-us': 'page.mine.aboutUs',
  'pages/mine/feedback': 'page.mine.feedback',
  'pages/mine/positions': 'page.mine.positions',
  'pages/mine/bitget-positions': 'page.mine.positions',
  'pages/mine/bitget-audit-logs': 'page.mine.auditLogs',
  'pages/mine/pnl-analysis': 'page.mine.pnlAnalysis',
  'pages/mine/yesterday-orders': 'page.mine.yesterdayOrders',
  'pages/mine/order-detail': 'page.mine.orderDetail',
  'pages/growth/index': 'page.growth.index',
  'pages/growth/ai-tutorial': 'page.growth.aiTutorial',
  'pages/growth/leaderboard': 'page.growth.leaderboard',
}

export const titleOf = (path: string): string => TITLES[path.slice(1)] ?? ''

type PageModule = { default: Component }

/** A page's component is the one file in its folder whose name ends in "Page". */
const files = {
  ...import.meta.glob<PageModule>(['../pages/**/*Page.vue', '!../pages/index/index/*', '!../pages/dev/**']),
  // Pages for whoever develops the app: they exist only where its sandbox serves it.
  ...(import.meta.env.API_BASE_URL === '{origin}'
    ? import.meta.glob<PageModule>('../pages/dev/**/*Page.vue')
    : {}),
}
const imports = new Map(
  Object.entries(files).map(([file, load]) => [file.slice(2, file.lastIndexOf('/')), load]),
)
/** Nearly every start shows the home tab: its code comes with the app's own. */
const loaded = new Map<string, Component>([['/pages/index/index', HomePage]])

export const PAGE_PATHS = [...new Set([...Object.keys(TITLES).map((name) => `/${name}`), ...imports.keys()])]

/** The component of a page whose code has arrived. */
export const getLoadedPage = (path: string) => loaded.get(path)

export async function loadPage(path: string): Promise<Component> {
  const load = imports.get(path) ?? (() => import('./MissingPage.vue') as Promise<PageModule>)
  const component = loaded.get(path) ?? (await load()).default
  loaded.set(path, component)
  return component
}
