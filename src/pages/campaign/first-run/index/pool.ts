import { amountText, type Campaign } from '@/activity/campaign'
import { percentOf } from '@/ui/ProgressBar.vue'

/** What is left of the prize money, as the service writes it; "--" where it doesn't. */
export interface Pool {
  remaining: string
  total: string
  paid: string
  stages: {
    label: string
    remaining: string
    total: string
    /** Its part of the whole, from 0 to 1. */
    share: number
    /** In percent of its own. */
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
    paid: amountText(pool.line('paid_amount') || '0'),
    stages: [1, 2].map((stage, index) => {
      // Until the service tells what is left of it, all of it is.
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
