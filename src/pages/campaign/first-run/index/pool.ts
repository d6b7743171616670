import { amountText, type Campaign } from '@/activity/campaign'
import { percentOf } from '@/ui/ProgressBar.vue'

/** The rest of the prize money, as the service writes it; "--" if it doesn't say. */
export interface Pool {
  remaining: string
  total: string
  paid: string
  stages: {
    label: string
    remaining: string
    total: string
    /** Its share of the whole, from 0 to 1. */
    share: number
    /** The rest of its own money, in percent. */
    left: number
  }[]
}

export function readPool({ pool }: Campaign): Pool {
  const amount = (...names: string[]) => amountText(pool.line(...names) || '--')
  const sizes = ['stage1_pool', 'stage2_pool'].map((name) => Math.max(0, pool.number(name) ?? 0))
  const whole = sizes[0]! + sizes[1]!
  return {
    remaining: pool.line('remaining', 'total_pool') || '--',
    total: amount('total_pool'),
    paid: amount('paid_amount'),
    stages: [1, 2].map((stage, index) => {
      // If the service doesn't say what is left, nothing has been spent yet.
      const left = [`stage${stage}_remaining`, `stage${stage}_pool`]
      return {
        label: `campaign_stage_${stage}`,
        remaining: amount(...left),
        total: amount(`stage${stage}_pool`),
        share: whole ? sizes[index]! / whole : [0.6, 0.4][index]!,
        left: percentOf(pool.number(...left) ?? 0, sizes[index]!),
      }
    }),
  }
}
