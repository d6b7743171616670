import type { Figure } from '@/ui/FigureGrid.vue'

/** What has happened on an account, ready to show: texts are in the user's language, unknown figures are "--". */
export interface BgRecordCardModel {
  /** Such as "fills". */
  key: string
  title: string
  badge?: BgRecordTag
  /** Figures of the card itself. */
  rows: readonly BgRecordRow[]
  items: readonly BgRecordItem[]
  note?: string
  /** In the place of the items where there are none; missing where a card has none by its nature. */
  emptyText?: string
  /** Such as how many there are in all. */
  foot?: string
  layout?: 'metrics' | 'grid' | 'rows'
  /** What an item shows while it is folded, by the keys of its fields. Without it nothing folds. */
  foldedKeys?: readonly string[]
}

export interface BgRecordRow extends Figure {
  key: string
  /** The figure that one looks for first. */
  emphasis?: boolean
}

export interface BgRecordTag {
  text: string
  tone?: 'accent' | 'up' | 'down' | 'warn'
}

export interface BgRecordItem {
  key: string
  title: string
  time?: string
  tags: readonly BgRecordTag[]
  fields: readonly BgRecordRow[]
  /** A warning. */
  note?: string
}
