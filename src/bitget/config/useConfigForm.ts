import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLoaded } from '@/ui/useLoaded'
import { instanceConfigCatalogue, positionActionsCatalogue } from './catalogues'
import { applyFieldChange, correctPositionModeForPartial, restorePositionMode } from './changes'
import { buildLaunchDefaults, followDefaults, hasDefault, readInstanceForm } from './form'
import { useKeptSettings } from './keptSettings'
import { isSameSetting, type InstanceForm, type ServiceRecord } from './record'
import { findMistakes, type Mistake } from './rules'
import type { RunOptions } from './runOptions'
import { configSections, readSection } from './sections'
import { hasSize, SIZING_MODES, switchSymbol } from './sizing'

/** How the user limits the loss of a day. */
export type LossLimit = 'off' | 'daily_loss_limit_usdt' | 'daily_loss_limit_ratio'

/** The settings of a launch follow these, so they never differ from them. */
const CHOICES = ['symbol', 'timeframe', 'leverage', 'auto_start']

interface ConfigSubject {
  /** Of the strategy that is launched, or of the instance. */
  id: string
  isLaunch: boolean
  isMartingale: boolean
}

/** An instance's settings while the user edits them, on top of those of the strategy or the instance. */
export function useConfigForm({ id, isLaunch, isMartingale }: ConfigSubject) {
  const config = useLoaded(instanceConfigCatalogue.get, { initial: instanceConfigCatalogue.answer.value })
  const actions = useLoaded(positionActionsCatalogue.get, { initial: positionActionsCatalogue.answer.value })

  const record = shallowRef<ServiceRecord>({})
  const { kept, keep, forget, outlives } = useKeptSettings(`${isLaunch ? 'launch' : 'edit'}-${id}`)
  const values = shallowRef<InstanceForm>(kept?.values ?? {})
  /** The original form. */
  const own = shallowRef<InstanceForm>(kept?.own ?? {})
  const first = shallowRef<InstanceForm | null>(kept?.first ?? null)
  /** The user's changes are those from before a reload. He must see that. */
  const isResumed = ref(kept !== null)
  /** The names of those settings that were changed elsewhere since. */
  const overtaken = shallowRef<string[]>([])
  const options = shallowRef<RunOptions | null>(null)
  const lossLimit = ref<LossLimit>('off')
  /** The form whose position mode had to change for a partial reverse, until the user takes that back. */
  let beforePartial: InstanceForm | null = null

  const read = (from: ServiceRecord): InstanceForm => {
    const moreKeys = config.data?.fields.map(({ key }) => key)
    return isLaunch ? buildLaunchDefaults(from, moreKeys) : readInstanceForm(from, moreKeys)
  }

  /** Starts with a record, or continues with a newer one, which keeps the user's changes. */
  function show(next: ServiceRecord, chosen: InstanceForm = {}) {
    const before = own.value
    record.value = next
    own.value = { ...read(next), ...chosen }
    const followed = { ...followDefaults(values.value, before, own.value), ...chosen }
    // The instance may have another coin by now, so the user's number no longer fits.
    const isOfOldCoin = values.value.symbol && values.value.symbol !== followed.symbol
    values.value = isOfOldCoin ? { ...followed, fixed_qty: own.value.fixed_qty ?? '' } : followed
    beforePartial &&= followDefaults(beforePartial, before, own.value)
    const { daily_loss_limit_ratio: ratio, daily_loss_limit_usdt: amount } = values.value
    if (ratio) lossLimit.value = 'daily_loss_limit_ratio'
    else if (amount) lossLimit.value = 'daily_loss_limit_usdt'
    first.value ??= own.value
    if (before === kept?.own && !isLaunch) overtaken.value = changedSince(before).overtaken
  }

  /** Gives up all changes. The next record to `show` is the first one again. */
  function beginAnew(chosen: InstanceForm = {}) {
    values.value = chosen
    own.value = {}
    first.value = beforePartial = null
    lossLimit.value = 'off'
    isResumed.value = false
    overtaken.value = []
  }

  /**
   * Continues with the record as it is right before a save. Returns what was changed elsewhere, by the names of its
   * fields, except what the user has changed too. `known`: as he knows the record, if not from this form.
   */
  function findNews(next: ServiceRecord, known?: ServiceRecord): string[] {
    const before = known ? read(known) : own.value
    // An earlier save of his may have arrived without an answer, even before he came back to the form.
    const drafts = [{ values: values.value, own: own.value }, ...(kept && isResumed.value ? [kept] : [])]
    const changes = drafts.map((draft) => [textsOf(draft.values), textsOf(draft.own)] as const)
    show(next)
    const now = textsOf(values.value)
    const isOwn = (label: string) =>
      changes.some(
        ([shown, unchanged]) =>
          shown.get(label) !== unchanged.get(label) && shown.get(label) === now.get(label),
      )
    return changedSince(before).news.filter((label) => !isOwn(label))
  }

  /** The names of the fields that had other values before. Of those, the user has changed the `overtaken` ones too. */
  function changedSince(form: InstanceForm) {
    const [before, now, shown] = [textsOf(form), textsOf(own.value), textsOf(values.value)]
    const changed = [...now.keys()].filter((label) => now.get(label) !== before.get(label))
    return {
      news: changed.filter((label) => now.get(label) === shown.get(label)),
      overtaken: changed.filter((label) => now.get(label) !== shown.get(label)),
    }
  }

  const textsOf = (form: InstanceForm) =>
    new Map([
      ['mine_index_pages_bitgetInstanceCredential', form.credential_id],
      ...sections.value.flatMap((section) => [...readSection(section, form)]),
    ])

  function set(changes: InstanceForm) {
    values.value = { ...values.value, ...changes }
  }

  /** Makes a choice, and changes everything that depends on it. */
  function choose(key: string, value: string) {
    const changed = applyFieldChange(values.value, key, value, own.value)
    if (key === 'position_mode') beforePartial = null
    if (beforePartial && changed.reverse_mode !== 'partial') {
      values.value = restorePositionMode(changed, beforePartial, own.value)
      beforePartial = null
      return
    }
    values.value = correctPositionModeForPartial(changed, actions.data?.partialModes, own.value)
    if (values.value !== changed) beforePartial = changed
  }

  /** A number of the old coin isn't a size for the new one, no matter whether it was the user's or the strategy's. */
  function chooseSymbol(symbol: string) {
    values.value = switchSymbol(values.value, symbol)
    if (isLaunch) own.value = switchSymbol(own.value, symbol)
  }

  function limitLoss(by: LossLimit) {
    lossLimit.value = by
    const { daily_loss_limit_ratio: ratio = '', daily_loss_limit_usdt: amount = '' } = values.value
    set({
      daily_loss_limit_ratio: by === 'daily_loss_limit_ratio' ? ratio : '',
      daily_loss_limit_usdt: by === 'daily_loss_limit_usdt' ? amount : '',
    })
  }

  const sections = computed(() =>
    configSections(values.value, {
      record: record.value,
      isLaunch,
      isMartingale,
      config: config.data,
      actions: actions.data,
    }),
  )

  /**
   * The form with the strategy's own values for anything that a launch leaves empty. These are what starts, and they
   * show in the empty fields.
   */
  const inForce = computed(() =>
    Object.fromEntries(
      Object.entries(values.value).map(([key, value]) => {
        const isOpen = isLaunch && !value.trim() && hasDefault(key)
        return [key, isOpen ? (own.value[key] ?? '') : value]
      }),
    ),
  )

  const isChanged = computed(() =>
    Object.entries(own.value).some(([key, value]) => !isSameSetting(key, values.value[key], value)),
  )

  /** Whether the user would lose something. */
  const isBegun = computed(() => {
    const before = first.value
    const hasChosen = (key: string) => !isSameSetting(key, values.value[key], before?.[key])
    return before !== null && (isChanged.value || (isLaunch && CHOICES.some(hasChosen)))
  })
  watch([values, own], () => {
    const before = first.value
    keep(before && isBegun.value ? { values: values.value, own: own.value, first: before } : null)
  })

  /** An instance's options contain limits only for its own coin. */
  const leverageLimits = computed(() => {
    const isKnown = isLaunch || values.value.symbol === own.value.symbol
    return (isKnown && options.value?.leverage) || null
  })

  const mistakes = computed(() => {
    const { partialModes } = actions.data ?? {}
    const found = findMistakes(values.value, {
      isLaunch,
      partialModes,
      own: own.value,
      options: options.value && { ...options.value, leverage: leverageLimits.value },
    }).filter(({ section }) => sections.value.some(({ key }) => key === section))
    const key = lossLimit.value
    // A limit without a number would mean that there is none.
    const isMissing = key !== 'off' && !values.value[key]?.trim()
    const missing: Mistake = { section: 'execution', key, text: 'bg_form_error_amount' }
    return isMissing ? [missing, ...found] : found
  })

  return reactive({
    isLaunch,
    hasSize: computed(() => !isMartingale || hasSize(record.value)),
    record,
    values,
    inForce,
    own,
    options,
    lossLimit,
    leverageLimits,
    sections,
    mistakes,
    isChanged,
    isBegun,
    isResumed,
    overtaken,
    /** They stay when the user closes the form: nobody knows whether they have arrived, or he may want to try again. */
    outlives,
    forget,
    /** Waits for the catalogues, but works without them: then the app's own lists count. */
    isReady: computed(() => ![config, actions].some((catalogue) => catalogue.view === 'loading')),
    sizingModes: computed(() => (config.data?.sizingModes.length ? config.data.sizingModes : SIZING_MODES)),
    dayStartEquity: computed(() => config.data?.dayStartEquity ?? null),
    show,
    beginAnew,
    findNews,
    set,
    choose,
    chooseSymbol,
    limitLoss,
  })
}

export type ConfigForm = ReturnType<typeof useConfigForm>
