/*
 * Two constant lists of links, each entry joining an icon name and a locale key to the page it
 * opens. Several labels use keys named after other pages, so rewording such a text changes it here
 * too.
 */
import type { AccountLink } from '@/account/LinkGroup.vue'

export const ACCOUNT_LINKS: AccountLink[] = [
  { icon: 'user', label: 'mine_personal_center_pages_text6', page: '/pages/mine/profile' },
  { icon: 'bell', label: 'mine_index_pages_text27', page: '/pages/mine/message-center' },
  { icon: 'headset', label: 'mine_personal_center_pages_text7', page: '/pages/mine/customer-service' },
]

/**
 * Only the settings and feedback entries carry the login flag; the others leave it unset.
 */
export const MORE_LINKS: AccountLink[] = [
  { icon: 'settings', label: 'mine_index_pages_text29', page: '/pages/mine/settings', login: true },
  { icon: 'users', label: 'mine_partner_apply_pages_text1', page: '/pages/mine/partner-apply' },
  { icon: 'star', label: 'mine.favorites.title', page: '/pages/mine/favorites' },
  { icon: 'pin', label: 'mine.address.entry', page: '/pages/mine/address-list' },
  { icon: 'book', label: 'mine.usageTutorial.title', page: '/pages/mine/tutorial' },
  { icon: 'help', label: 'mine_help_center_pages_text1', page: '/pages/mine/help-center' },
  { icon: 'chat', label: 'mine_feedback_pages_text1', page: '/pages/mine/feedback', login: true },
  { icon: 'wallet', label: 'mine_personal_center_pages_text8', page: '/pages/mine/index' },
]
