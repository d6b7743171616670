import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf, type Fields } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { shanghaiToday } from '@/platform/days'
import { storage } from '@/platform/storage'
import type { StrategyCard } from '@/strategy/record/card'
import { findStrategyCard } from '@/strategy/record/fetchStrategy'
import type { Figure } from '@/ui/FigureGrid.vue'
import { signTone } from '@/ui/format'

/** One page of the greeting, by what it leads to. */
export interface PromoItem {
  id: string
  kind: 'guide' | 'briefing' | 'pick' | 'profit'
  title: string
  subtitle: string
  /** Empty if the page doesn't lead to a strategy. */
  strategyId: string
  strategyName: string
  ctaText: string
  image: string
  briefing: string
  briefingDate: string
  points: PromoPoint[]
  gain: Gain
  /** Undefined if it can't be read. */
  card?: StrategyCard
}

type Tone = 'up' | 'down' | 'neutral'

interface PromoPoint {
  label: string
  text: string
  tone: Tone
}

type Gain = Pick<Figure, 'value' | 'tone'>

/** The service sends only a few; nobody would turn more pages than this. */
const MOST_PAGES = 10

interface StartupPromo {
  /** Empty when there is nothing to show. */
  items: PromoItem[]
  /** Identifies the promotion for the service. */
  dismissKey: string
}

/** Whether the page advertises a strategy, which always runs at WEEX. */
const isAboutStrategy = ({ kind }: PromoItem) => kind === 'pick' || kind === 'profit'

export async function fetchStartupPromo({ strategies }: { strategies: boolean }): Promise<StartupPromo> {
  const field = fieldsOf(unwrapData(await strategyApi.getPopups()))
  const rows = field.flag('show') ? field.list('items').filter(hasValue) : []
  const items = rows
    .map(readPromoItem)
    .filter((item) => strategies || !isAboutStrategy(item))
    .slice(0, MOST_PAGES)
  return { items: await Promise.all(items.map(withStrategy)), dismissKey: field.id('dismiss_key') }
}

/** What tempts users names its risk too, which only the strategy's own record says. */
const withStrategy = async (item: PromoItem): Promise<PromoItem> => ({
  ...item,
  card: await findStrategyCard(item.strategyId),
})

const KINDS: Record<number, PromoItem['kind']> = { 2: 'briefing', 3: 'guide', 4: 'pick' }
const PICTURES = ['image_url', 'image', 'cover_url', 'cover', 'poster_url', 'poster']

const PERCENT = /[+-]?\d[\d,]*(?:\.\d+)?\s*%/

export function readPromoItem(row: unknown, index: number): PromoItem {
  const field = fieldsOf(row)
  const subtitle = field.line('subtitle')
  return {
    id: String(index),
    kind: KINDS[field.number('jump_type') ?? 0] ?? 'profit',
    title: field.line('title'),
    subtitle,
    strategyId: field.id('cta_strategy_id'),
    strategyName: field.line('strategy_name'),
    ctaText: field.line('cta_text'),
    image: resolveAssetUrl(field.line(...PICTURES)),
    briefing: field.line('briefing_content') || subtitle,
    briefingDate: field.line('briefing_date'),
    points: field.list('points').filter(isPlainObject).map(readPoint),
    gain: readGain(field, subtitle),
  }
}

function readPoint(row: unknown): PromoPoint {
  const field = fieldsOf(row)
  return { label: field.line('label'), text: field.line('text'), tone: toneOf(field.line('tone')) }
}

const toneOf = (word: string): Tone => (word === 'up' || word === 'down' ? word : 'neutral')

/** The name at the beginning of a profit page's subtitle, if it has no other. */
export const profitName = ({ strategyName, subtitle }: PromoItem) =>
  strategyName || subtitle.split('·近')[0]?.trim() || '--'

/**
 * The strategy's return yesterday, given as a figure or in words. An amount beside it is left out: nobody has earned it.
 */
function readGain(field: Fields, subtitle: string): Gain {
  const stats = field.list('stats').map((row) => fieldsOf(row))
  const stat = stats.find((it) => PERCENT.test(it.line('value')))
  const value = PERCENT.exec(stat?.line('value') ?? subtitle)?.[0].replace(/\s/g, '') ?? '--'
  const said = toneOf(stat?.line('tone') ?? '')
  return { value, tone: said === 'neutral' ? signTone(value) : said }
}

const DISMISSED = 'startup_promo_dismissed_date'

/** If the service gives no key, a promotion is dismissed for the day. */
export const isStartupPromoDismissed = (key = '') =>
  storage.text(DISMISSED) === (key.trim() || shanghaiToday())

export const dismissForToday = (key = '') => storage.set(DISMISSED, key.trim() || shanghaiToday())
