import type { Choice } from '@/ui/choice'
import type { Figure } from '@/ui/FigureGrid.vue'

/*
 * What has happened on an account, ready to show: texts are in the user's language, unknown figures are "--". The
 * labels of figures are keys, as everywhere.
 */

/** The figures of one thing, by their weight. */
export interface BgFigures {
  /** One or two that one looks for first, in large letters. */
  main?: readonly Figure[]
  /** Side by side. */
  figures?: readonly Figure[]
  /** With long names or values, one a line. */
  rows?: readonly Figure[]
  /** All else, which a tap unfolds. */
  details?: readonly Figure[]
}

/** A part of a page: figures of a whole, such as a period, or records one below the other. */
export interface BgRecordCardModel extends BgFigures {
  /** Such as "fills". */
  key: string
  title: string
  badge?: BgRecordTag
  /** What its figures can be about, such as a period, and the one that they are about. */
  choices?: readonly Choice<string>[]
  chosen?: string
  items: readonly BgRecordItem[]
  note?: string
  /** In the place of the items where there are none; missing where a card has none by its nature. */
  emptyText?: string
  /** Such as how many there are in all. */
  foot?: string
}

export interface BgRecordTag {
  text: string
  tone?: 'accent' | 'up' | 'down' | 'warn'
}

export interface BgRecordItem extends BgFigures {
  key: string
  /** In front of the title, such as "Long". */
  sides?: readonly BgRecordTag[]
  title: string
  /** At the end of that line, such as "Closed". */
  state?: BgRecordTag
  /** Small words below the title, such as its time. */
  facts?: readonly string[]
  /** A warning. */
  note?: string
}
