import type { Locator, Page } from '@playwright/test'
import { readTexts } from '../texts.ts'

export type Language = 'zh' | 'en'

const [chinese, english] = [readTexts('zh-Hans'), readTexts('en')]
const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/**
 * The list uses Chinese names, and both languages for what only the sandbox knows: `鲸鱼|Whale`. `…` stands for any
 * text.
 */
function nameIn(language: Language, name: string): RegExp {
  const [own, other] = name.replace(/^…|…$/g, '').split('|') as [string, string?]
  const keys = Object.keys(chinese).filter((key) => chinese[key] === own)
  const translated = other ? [other] : [own, ...keys].flatMap((key) => english[key] ?? [])
  const names = language === 'zh' || !translated.length ? [own] : translated
  const [start, end] = [name.startsWith('…') ? '' : '^\\s*', name.endsWith('…') ? '' : '\\s*$']
  return new RegExp(`${start}(${names.map(escaped).join('|')})${end}`)
}

const CONTROLS = ['button', 'link', 'tab', 'textbox', 'checkbox', 'radio', 'switch', 'img'] as const

/** The app in one language, as the user sees it. */
export class Screen {
  readonly page: Page
  readonly language: Language

  constructor(page: Page, language: Language) {
    this.page = page
    this.language = language
  }

  /** Everything visible with this name: controls or, if there are none, texts. */
  async all(name: string): Promise<Locator[]> {
    const wanted = nameIn(this.language, name)
    const onTop = this.page.locator(':not([inert] *)').filter({ visible: true })
    const control = CONTROLS.map((role) => this.page.getByRole(role, { name: wanted }))
      .reduce((all, one) => all.or(one))
      .and(onTop)
    const text = this.page.getByText(wanted).and(onTop)
    await control
      .or(text)
      .first()
      .waitFor()
      .catch(() => {
        throw new Error(`Nothing here is called "${name}".`)
      })
    return (await control.count()) ? control.all() : text.all()
  }
}
