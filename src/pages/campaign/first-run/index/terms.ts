/*
 * Words the campaign's conditions and rewards for the page. The texts are translations filled with
 * numbers from the campaign, and hours are shown even where the rule counts days.
 */
import { amountText, type Campaign } from '@/activity/campaign'
import { $tr } from '@/locale'
import { formatTrimmedNumber } from '@/ui/format'
import { formatHours } from './progress'

/** What the first stage asks for. */
export const stage1Task = ({ terms }: Campaign) =>
  $tr('campaign_stage1_title', { hours: formatHours(terms.hours[0]), fee: terms.fee })

/** "" if the second reward can't change. */
export function downgradeNote({ details: { rule } }: Campaign): string {
  // A threshold of 0 or none, or an amount that is 0 or no number, gives no note.
  const n = rule.number('stage2_downgrade_threshold')
  const amount = rule.line('stage2_amount_downgraded')
  return n && Number(amount) ? $tr('campaign_stage_downgrade', { n, amount: amountText(amount) }) : ''
}

/** The campaign's own lines, or else lines made from its conditions and rewards. */
export function campaignRules({ copy, rule, details }: Campaign): string[] {
  // One written line is enough to replace all of the generated ones; the two are never mixed.
  const written = copy.list('rules').map(String)
  if (written.length > 0) return written
  const { days, fee, bonus } = rule
  const [first, second] = [Number(rule.amounts[0]), Number(rule.amounts[1])]
  // A missing threshold and one of 0 both become 60.
  const threshold = details.rule.number('stage2_bonus_stage1_threshold') || 60
  // Both rewards plus the bonus; only the bonus line shows it, so it goes unused when there is no
  // bonus.
  const total = formatTrimmedNumber(first + second + bonus)
  return [
    $tr('campaign_rule_condition'),
    $tr('campaign_rule_stage1', { hours1: 24 * days[0], fee, amount: first }),
    $tr('campaign_rule_stage2', { hours2: 24 * days[1], amount: second }),
    ...(bonus > 0 ? [$tr('campaign_rule_bonus', { amount: bonus, threshold, total })] : []),
    ...['daily', 'pause', 'break', 'gap', 'system_pause', 'multi', 'budget'].map((name) =>
      $tr(`campaign_rule_${name}`),
    ),
  ]
}
