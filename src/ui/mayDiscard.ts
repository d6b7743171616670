import { confirm } from '@/platform/dialogs'

/** Before something closes in which the user has changed something: whether it may be lost. */
export const mayDiscard = () =>
  confirm({ content: 'common.discardQuestion', confirmText: '放弃修改', danger: true })
