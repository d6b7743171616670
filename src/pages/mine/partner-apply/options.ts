/*
 * Builds the choice lists of a form, pairing fixed codes with locale keys. Each list names the
 * number of its first text, and the position of a value alone decides its label, so the order here
 * has to match the order of the numbered texts. Inserting or moving a value shifts the label of
 * every value after it.
 */
import type { Choice } from '@/ui/choice'

/** Their texts are numbered consecutively. */
const options = (firstText: number, ...values: string[]): Choice<string>[] =>
  values.map((value, at) => ({ value, label: `mine_partner_apply_pages_text${firstText + at}` }))

/**
 * 'personal' gets mine_partner_apply_pages_text11 and 'other', the fifth, gets text15.
 */
export const APPLICANT_TYPE_OPTIONS = options(11, 'personal', 'promoter', 'team', 'kol', 'other')

export const INTENT_OPTIONS = options(
  21,
  'know_product',
  'try_strategy',
  'be_promoter',
  'has_resources',
  'kol',
  'direct_apply',
  'other',
)

export const REGISTERED_OPTIONS = options(31, 'yes', 'no')

export const CONTACT_PLATFORM_OPTIONS = options(52, 'wechat', 'telegram', 'qq')

/**
 * The seventeen values take texts 71 to 87, which leaves 88 to 90 before the next list begins at
 * 91.
 */
export const PROMO_RESOURCE_OPTIONS = options(
  71,
  'wechat_friends',
  'wechat_group',
  'telegram',
  'x',
  'weibo',
  'xiaohongshu',
  'zhihu',
  'youtube',
  'bilibili',
  'official_account',
  'website_seo',
  'offline',
  'trading_users',
  'kol_media',
  'team_studio',
  'none_yet',
  'other',
)

export const REACH_SCALE_OPTIONS = options(
  91,
  'none',
  'lt_50',
  'r50_200',
  'r200_500',
  'r500_1000',
  'r1000_5000',
  'gt_5000',
)

export const COOPERATION_TYPE_OPTIONS = options(
  101,
  'recommend_users',
  'community',
  'content',
  'kol',
  'team_channel',
  'product_review',
  'strategy',
  'joint_activity',
  'resource_exchange',
  'other',
)

export const PERSONAL_INTEREST_OPTIONS = options(
  121,
  'how_to_use',
  'choose_strategy',
  'strategy_performance',
  'start_strategy',
  'risk_control',
  'ai_market',
  'ai_strategy_tools',
  'trade_stats',
  'bind_account',
  'pricing',
  'other',
)

export const SOURCE_CHANNEL_OPTIONS = options(
  141,
  'official_site',
  'search_engine',
  'social_media',
  'x',
  'weibo',
  'zhihu',
  'video_content',
  'community',
  'friend',
  'partner_referral',
  'biz_staff',
  'weex',
  'other',
)
