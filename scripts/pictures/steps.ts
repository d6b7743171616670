import type { Screen } from './screen.ts'

/** A step on the way to a picture: the name of a control to tap, or something else to do. */
export type Step = string | ((screen: Screen) => Promise<unknown>)

export const type =
  (field: string, text: string): Step =>
  async (screen) => {
    const targets = await screen.all(field)
    for (const target of targets) {
      if (await target.evaluate((it) => /INPUT|TEXTAREA/.test(it.tagName))) return target.fill(text)
    }
    throw new Error(`"${field}" is no field.`)
  }

/** Asks the assistant, and waits for the end of its answer. */
export const ask =
  (chineseQuestion: string, question: string): Step =>
  async ({ page, language }) => {
    const pane = page.locator('.pane:not(.away)')
    await pane.getByRole('textbox').fill(language === 'zh' ? chineseQuestion : question)
    await pane.getByRole('textbox').press('Enter')
    await pane.locator('.answer').last().waitFor()
    await pane.locator('.typing-dots').waitFor({ state: 'detached', timeout: 30_000 })
  }

/** Scrolls until it is this far below the top of the screen. */
export const scrollTo =
  (name: string, below = 100): Step =>
  async (screen) => {
    // Whatever lies above it may still grow.
    for (let turn = 0; turn < 3; turn++) {
      const [target] = await screen.all(name)
      await target!.evaluate((element, room) => {
        let pane = element.parentElement
        while (pane && !/auto|scroll/.test(getComputedStyle(pane).overflowY)) pane = pane.parentElement
        pane?.scrollBy(0, element.getBoundingClientRect().top - room)
      }, below)
      await screen.page.waitForTimeout(400)
    }
  }
