import { fieldsOf, type Fields } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { resolveAssetUrl } from '@/api/assets'
import { strategyApi } from '@/api/strategy'
import { storage } from '@/platform/storage'
import { shanghaiToday } from '@/platform/days'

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
  stats: PromoStat[]
}

type Tone = 'up' | 'down' | 'neutral'

interface PromoPoint {
  label: string
  text: string
  tone: Tone
}

interface PromoStat {
  value: string
  unit: string
  tone: Tone
}

/** The service sends only a few; nobody would turn more pages than this. */
const MOST_PAGES = 10

interface StartupPromo {
  /** Empty when there is nothing to show. */
  items: PromoItem[]
  /** Identifies the promotion for the service. */
  dismissKey: string
}

export async function fetchStartupPromo(): Promise<StartupPromo> {
  const field = fieldsOf(unwrapData(await strategyApi.getPopups()))
  const rows = field.flag('show') ? field.list('items').filter(hasValue) : []
  return { items: rows.slice(0, MOST_PAGES).map(readPromoItem), dismissKey: field.id('dismiss_key') }
}

const KINDS: Record<number, PromoItem['kind']> = { 2: 'briefing', 3: 'guide', 4: 'pick' }
const PICTURES = ['image_url', 'image', 'cover_url', 'cover', 'poster_url', 'poster']

const PERCENT = /[+-]?\d[\d,]*(?:\.\d+)?\s*%/
const AMOUNT = /[+-]?\d[\d,]*(?:\.\d+)?\s*(?:USDT|USDC|USD|BTC|ETH)/i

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
    stats: readStats(field, subtitle),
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

/** Yesterday's return and profit, given as figures or in words. */
function readStats(field: Fields, subtitle: string): PromoStat[] {
  const given = field.list('stats').filter(hasValue)
  const found = given.length
    ? given.map((row) => readStat(fieldsOf(row).line('value'), toneOf(fieldsOf(row).line('tone'))))
    : [PERCENT.exec(subtitle)?.[0].replace(/\s/g, ''), AMOUNT.exec(subtitle)?.[0]].flatMap((text) =>
        text ? readStat(text, toneOfNumber(text)) : [],
      )
  return [0, 1].map((place) => found[place] ?? readStat('', 'neutral'))
}

function readStat(text: string, tone: Tone): PromoStat {
  const [, number = '', unit = ''] = /^(.*?)\s*(USDT|USDC|USD|BTC|ETH)?$/i.exec(text) ?? []
  return { value: number || '--', unit: unit.toUpperCase(), tone }
}

function toneOfNumber(text: string): Tone {
  const number = Number.parseFloat(text.replaceAll(',', ''))
  return number > 0 ? 'up' : number < 0 ? 'down' : 'neutral'
}

const DISMISSED = 'startup_promo_dismissed_date'

/** If the service gives no key, a promotion is dismissed for the day. */
export const isStartupPromoDismissed = (key = '') =>
  storage.text(DISMISSED) === (key.trim() || shanghaiToday())

export const dismissForToday = (key = '') => storage.set(DISMISSED, key.trim() || shanghaiToday())
