/** What lies above what. The first three count within a page, the last three above all pages. */
export const layers = {
  tabBar: 99,
  floatingButton: 9998,
  /** Among popups, the one that opened last lies on top: see PopupPanel. */
  popup: 10_000,
  toast: 20_000,
  loading: 20_100,
  confirm: 20_200,
} as const
