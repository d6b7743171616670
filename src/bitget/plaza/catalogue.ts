import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { currentToken } from '@/api/session'
import { inOwnLanguage } from '@/api/texts'
import { sharedAnswer } from '@/session/sharedAnswer'
import { normalizeLabels, type StrategyLabel } from '@/strategy/record/label'
import { useLoaded } from '@/ui/useLoaded'

/** The categories and labels for finding strategies in the plaza. */
export interface PlazaCatalogue {
  categories: { code: string; name: string }[]
  /** Each with the code of its category; "" if it has none. */
  labels: (StrategyLabel & { category: string })[]
}

export const plazaCatalogue = sharedAnswer(
  async () => readPlazaCatalogue(unwrapData(await bitgetApi.getStrategyPlazaCatalog())),
  { fresh: 600_000 },
)

export function readPlazaCatalogue(reply: unknown): PlazaCatalogue {
  if (!isPlainObject(reply)) throw new Error('the reply has no catalogue')
  const field = fieldsOf(reply)
  const categories = field
    .list('label_categories')
    .map((row) => {
      const its = fieldsOf(row)
      const code = its.line('code')
      return { id: its.number('id'), code, name: its.line(...inOwnLanguage('name')) || code }
    })
    .filter(({ code }) => code)
  const labels = field.list('labels').flatMap((row) => {
    const id = fieldsOf(row).number('category_id')
    const category = categories.find((it) => id !== null && it.id === id)?.code ?? ''
    return normalizeLabels([row]).map((label) => ({ ...label, category }))
  })
  return {
    categories: categories.map(({ code, name }) => ({ code, name })),
    labels: labels.filter(({ code }) => code),
  }
}

/** For a page with labels of strategies. Their explanations load last. */
export const useLabelTexts = () =>
  useLoaded(plazaCatalogue.get, {
    later: true,
    whenShown: 'missing',
    when: () => currentToken.value !== '',
  })

/** If the strategy itself doesn't explain a label, the catalogue does. */
export function explainLabel(label: StrategyLabel): StrategyLabel {
  const code = label.code.toLowerCase()
  const known = code && plazaCatalogue.answer.value?.labels.find((it) => it.code.toLowerCase() === code)
  if (!known) return label
  return {
    ...label,
    description: label.description || known.description,
    color: label.color || known.color,
  }
}
