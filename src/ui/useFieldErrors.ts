import { computed, nextTick, reactive, useTemplateRef, watchEffect, type ComponentPublicInstance } from 'vue'

/**
 * What is wrong with the fields of the `FieldForm` with `ref="form"`. Each rule gives a text, or nothing if its field
 * is fine. An error shows when the user wants to go on, and goes as soon as the field is right.
 */
export function useFieldErrors<Name extends string>(rules: Record<Name, () => string>) {
  const form = useTemplateRef<ComponentPublicInstance>('form')
  const names = Object.keys(rules) as Name[]
  const shown = reactive(new Set<string>())

  watchEffect(() => {
    for (const name of names) if (shown.has(name) && !rules[name]()) shown.delete(name)
  })

  const errors = computed(
    () =>
      Object.fromEntries(names.map((name) => [name, shown.has(name) ? rules[name]() : ''])) as Record<
        Name,
        string
      >,
  )

  /**
   * Whether these fields, or all of them, are fine. If not, it scrolls to the first wrong one and puts the cursor
   * there.
   */
  function check(...wanted: Name[]): boolean {
    const wrong = (wanted.length > 0 ? wanted : names).filter((name) => rules[name]())
    for (const name of wrong) shown.add(name)
    if (wrong.length > 0) void nextTick(focusFirst)
    return wrong.length === 0
  }

  function focusFirst() {
    const root: HTMLElement | undefined = form.value?.$el
    const field = root?.querySelector<HTMLInputElement>('[aria-invalid="true"]')
    const reason = root?.querySelector('[role="alert"]')
    // Tick boxes and time fields take no cursor.
    if (!field) return reason?.scrollIntoView({ block: 'center', behavior: 'smooth' })
    field.focus()
    // Below the field, a long text may still be out of sight.
    reason?.scrollIntoView({ block: 'nearest' })
    // A hidden password can't be corrected, only typed again.
    if (field.type === 'password') field.select()
  }

  return { errors, check, forget: () => shown.clear() }
}
