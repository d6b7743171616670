/*
 * Runs the manual's real texts through the functions that turn them into blocks, lines and search
 * results, so the expected counts depend on the JSON data as well as on the code. One tutorial is
 * loaded before the tests and shared by them; the last test switches the locale, loads its own
 * English copy and switches back.
 */
import { beforeAll, expect, test } from 'vitest'
import { $tr, applyAppLocale } from '@/locale'
import { loadTutorial, type Tutorial } from './tutorial'
import {
  chapterQuestion,
  lessonBlocks,
  searchTutorialChapters,
  type TutorialBlock,
  tutorialBlocks,
  tutorialLine,
} from './tutorialText'

let tutorial: Tutorial
beforeAll(async () => (tutorial = await loadTutorial()))

const addresses = (blocks: TutorialBlock[]) =>
  blocks.flatMap(({ pictures }) => pictures.map(({ address }) => address))
const chapter = (id: string) => tutorial.chapters.find((it) => it.id === id)!

test('each picture stands under the section that names it', () => {
  const blocks = tutorialBlocks(chapter('ch05'))
  expect(blocks.map(({ pictures }) => pictures.length)).toEqual([0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 2])
  expect(addresses(blocks).at(-1)).toMatch(/ch05-09/)
  // Pictures are taken from the front of the list and leftovers go to the last block, so joining
  // the blocks must give back the same order with none lost or doubled.
  for (const it of tutorial.chapters) expect(addresses(tutorialBlocks(it))).toEqual(it.pictures)
})

test('two lessons share the chapter about strategies', () => {
  const [find, start] = tutorial.lessons.slice(3).map(lessonBlocks)
  const titles = (blocks = find!) => blocks.map(({ title }) => title)
  expect(titles()).not.toContain('AI 回测优化与配置应用')
  expect(titles(start)).toContain('AI 回测优化与配置应用')
  expect(addresses(find!)).toHaveLength(6)
  expect(addresses(start!).at(-1)).toMatch(/ch05-09/)
  const steps = (blocks: typeof find) =>
    blocks!.find(({ title }) => title === '完整闭环')!.groups[0]!.lines.length
  expect([steps(find), steps(start)]).toEqual([6, 3])
})

test.each([
  ['• Pine：粘贴源码', { number: '', label: 'Pine', text: '粘贴源码', tone: 'normal' }],
  ['2. 请谨慎判断。', { number: '2', label: '', text: '请谨慎判断。', tone: 'warn' }],
  ['保存资料', { number: '', label: '', text: '保存资料', tone: 'success' }],
])('the line %s', (source, line) => expect(tutorialLine({ source, text: source })).toEqual(line))

const found = (text: string) => searchTutorialChapters(tutorial.chapters, text).map(({ id }) => id)

test('an answer is found in either language, whatever the case and the blanks', async () => {
  // Ten is the search's upper limit, so more chapters may contain the word.
  expect(found('策 略')).toHaveLength(10)
  expect(found('we ex')).toEqual(found('WEEX'))
  expect(found('Pine')).toEqual(['ch09'])
  expect(found('  ')).toEqual([])
  await applyAppLocale('en')
  const english = await loadTutorial()
  // The Chinese source stays searchable beside the English text.
  expect(searchTutorialChapters(english.chapters, '导入 Pine 源码').map(({ id }) => id)).toEqual(['ch09'])
  expect(searchTutorialChapters(english.chapters, 'reset your PASSWORD').map(({ id }) => id)).toContain(
    'ch01',
  )
  // Dropping each `source` leaves just what a reader would see, which must hold no Chinese
  // characters.
  const shown = JSON.stringify(english, (key, value) => (key === 'source' ? undefined : value))
  expect(shown).not.toMatch(/\p{Script=Han}/u)
  expect(chapterQuestion(english.chapters[0]!, $tr)).not.toMatch(/\p{Script=Han}/u)
  await applyAppLocale('zh-Hans')
})
