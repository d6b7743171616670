import { getCurrentLocale } from '@/locale'
import texts from '@/locale/texts/guide.json'

/** The slides in order, each with its notes in order. */
export const SLIDES = [
  { name: 'detail', step: 1, notes: ['notePerformance', 'noteStart'] },
  { name: 'risk', step: 2, notes: ['noteRisk', 'noteRiskConfirm'] },
  { name: 'confirm', step: 3, notes: ['noteDefault', 'noteManual'] },
  { name: 'mine', step: 4, notes: ['noteMine', 'noteManage'] },
  {
    name: 'base',
    step: 5,
    notes: [
      'noteBase',
      'noteBaseDirection',
      'noteBaseFunding',
      'noteBaseLeverage',
      'noteBaseCost',
      'noteBaseNext',
    ],
  },
  {
    name: 'protect',
    step: 6,
    notes: ['noteProtect', 'noteProtectStop', 'noteProtectOrder', 'noteProtectLoss', 'noteProtectNext'],
  },
  { name: 'run', step: 7, notes: ['noteRun', 'noteFinal'] },
] as const

export type Slide = (typeof SLIDES)[number]
export type SlideName = Slide['name']
export type NoteName = Slide['notes'][number]

/**
 * The guide's own texts load with its page, not with the app's start. Texts that other screens use too come from
 * `$tr`.
 */
export const guideText = (key: keyof typeof texts) => texts[key][getCurrentLocale() === 'en' ? 1 : 0]!

const NUMBERS = new Map<NoteName, number>(
  SLIDES.flatMap(({ notes }) => notes.map((name, index) => [name, index + 1] as const)),
)
export const numberOf = (note: NoteName) => NUMBERS.get(note)
