/** What the licence of the drawing engine asks the app to show to its users. */
export const ENGINE_NOTICE = {
  text: 'TradingView Lightweight Charts™\nCopyright (c) 2026 TradingView, Inc.',
  link: 'https://www.tradingview.com/',
}
