import { confirm } from '@/platform/dialogs'

/** Asks before something with unsaved changes closes. True if they may be lost. */
export const mayDiscard = () =>
  confirm({ content: 'common.discardQuestion', confirmText: '放弃修改', danger: true })
