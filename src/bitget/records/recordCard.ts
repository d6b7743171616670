import type { Choice } from '@/ui/choice'
import type { Figure } from '@/ui/FigureGrid.vue'

/*
 * What has happened on an account, ready to show. Texts are in the user's language, unknown figures are "--". As
 * everywhere, the labels of figures are text keys.
 */

/** The figures of one thing, by importance. */
export interface BgFigures {
  /** One or two that users look for first, in large letters. */
  main?: readonly Figure[]
  /** Side by side. */
  figures?: readonly Figure[]
  /** With long names or values, one per line. */
  rows?: readonly Figure[]
  /** Everything else, which a tap unfolds. */
  details?: readonly Figure[]
}

/** A part of a page: total figures, such as those of a period, or a list of records. */
export interface BgRecordCardModel extends BgFigures {
  /** Such as "fills". */
  key: string
  title: string
  badge?: BgRecordTag
  /** Its days are by the service's clock, as the times of all items are. */
  clock?: boolean
  /** What the figures can be about, such as a period, and the current choice. */
  choices?: readonly Choice<string>[]
  chosen?: string
  items: readonly BgRecordItem[]
  note?: string
  /** Replaces the items if there are none. Missing if the card never has any. */
  emptyText?: string
  /** Such as the total number. */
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
