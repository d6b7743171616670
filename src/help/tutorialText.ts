import type { Line, TutorialChapter, TutorialLesson, TutorialSection } from './tutorial'

export type LineTone = 'warn' | 'success' | 'normal'

/** A line as it shows: some begin with a label, such as "Pine:". */
export interface TutorialLine {
  /** The number of a step. In the chapter's pictures it marks what the step is about. */
  number: string
  label: string
  text: string
  tone: LineTone
}

export interface TutorialPicture {
  address: string
  caption: string
}

export interface TutorialBlock {
  title: string
  groups: { title: string; lines: TutorialLine[] }[]
  pictures: TutorialPicture[]
}

/** Removes a list marker: the page numbers and marks its lines itself. */
export const withoutMarker = (text: string) =>
  text.trim().replace(/^(?:[•·●*-]|\d+[.)]|[(（]?\d+[)）])\s*/, '')

const WARNINGS = /风险|注意|谨慎|不要|确认|安全|权限|亏损|撤单|异常|失败/
const SUCCESSES = /完成|成功|启动|进入|绑定|保存|提交|通过/

/** Judged by the Chinese text, so that a line has the same tone in both languages. */
export function toneOf({ source }: Line): LineTone {
  if (WARNINGS.test(source)) return 'warn'
  return SUCCESSES.test(source) ? 'success' : 'normal'
}

export function tutorialLine(line: Line): TutorialLine {
  const text = withoutMarker(line.text)
  const [, number = ''] = /^(\d+)\. /.exec(line.source) ?? []
  const [, label = '', rest = text] = /^([^：:]{2,18})[：:]\s*(.+)$/s.exec(text) ?? []
  return { number, label: label.trim(), text: rest.trim(), tone: toneOf(line) }
}

/** Sections with these titles belong to what stands above them. */
const GROUPED = ['操作步骤', '注意事项', '使用前确认', '详细步骤']

/** Asks the reader to look at the pictures. Such a section only names what they show, one line per picture. */
const POINTER = /^请对照本章配图/
const isFigure = ({ items }: TutorialSection) => POINTER.test(items[0]?.source ?? '')

/** Without the manual's own number, such as 4.1: the page numbers what it shows. */
const headingOf = ({ title }: TutorialSection) => title.text.replace(/^\d+\.\d+ /, '')

/** The sections as a page shows them, each picture below the section that mentions it. */
export function tutorialBlocks({ title, sections, pictures }: TutorialChapter): TutorialBlock[] {
  const blocks: TutorialBlock[] = []
  const left = [...pictures]
  for (const section of sections) {
    if (isFigure(section)) {
      const isFirst = left.length === pictures.length
      const own = left.splice(0, section.items.length).map((address, at) => {
        const { source, text } = section.items[at]!
        // A line that repeats under each picture shows only under the first.
        return { address, caption: isFirst || !POINTER.test(source) ? text : '' }
      })
      blocks.push({ title: headingOf(section), groups: [], pictures: own })
      continue
    }
    const group = { title: '', lines: section.items.map(tutorialLine) }
    if (GROUPED.includes(section.title.source)) {
      if (!blocks.length) blocks.push({ title, groups: [], pictures: [] })
      blocks.at(-1)!.groups.push({ ...group, title: headingOf(section) })
    } else {
      blocks.push({ title: headingOf(section), groups: [group], pictures: [] })
    }
  }
  // A chapter may have more pictures than it mentions.
  blocks.at(-1)?.pictures.push(...left.map((address) => ({ address, caption: '' })))
  return blocks
}

const MOST_FOUND = 10

const bare = (text: string) => text.toLowerCase().replace(/\s+/g, '')

/** The chapters that contain the text in either language, whatever its case and spaces. */
export function searchTutorialChapters(
  chapters: readonly TutorialChapter[],
  text: string,
): TutorialChapter[] {
  const wanted = bare(text)
  if (!wanted) return []
  const holds = ({ title, summary, category, sections }: TutorialChapter) => {
    const lines = sections.flatMap((section) => [section.title, ...section.items])
    const shown = [title, summary, category.title, ...lines.map((line) => line.text)]
    return [shown, lines.map(({ source }) => source)].some((texts) => bare(texts.join(' ')).includes(wanted))
  }
  return chapters.filter(holds).slice(0, MOST_FOUND)
}

/** What the assistant is asked about a chapter. */
export function chapterQuestion(
  { title, summary, category, sections }: TutorialChapter,
  tr: (text: string, values?: Record<string, string>) => string,
): string {
  const [first] = sections
  const steps = (first?.items ?? [])
    .slice(0, 3)
    .map(({ text }) => withoutMarker(text).replace(/[。.]$/, ''))
    .join(tr('；'))
  return [
    tr('我正在查看Torvane APP 使用教程「{title}」（{category}）。', { title, category: category.title }),
    tr('教程摘要：{summary}', { summary }),
    first && tr('当前步骤：{title}{steps}', { title: first.title.text, steps: steps && tr('：') + steps }),
    tr('请结合这个教程，帮我说明操作步骤、注意事项，以及我下一步应该怎么做。'),
  ]
    .filter(Boolean)
    .join('\n')
}

// Two lessons share the chapter about strategies: the user finds one in the first, and starts it in the second.

const STARTS = /启动策略/
const OPTIMISES = /AI 回测优化/
const CONFIRMS = /风险确认/
const FLOW = '完整闭环'
const FOUND_AFTER = 6

function takes(lesson: TutorialLesson, { title: { source } }: TutorialSection): boolean {
  if (lesson.id === 'find-strategy') return !OPTIMISES.test(source) && !STARTS.test(source)
  if (lesson.id !== 'start-strategy') return true
  const isCommon = ['概览', FLOW, '使用前确认'].includes(source)
  return isCommon || [CONFIRMS, OPTIMISES, STARTS].some((words) => words.test(source))
}

/** The part of a chapter that a lesson shows. A picture that is mentioned twice shows twice. */
export function lessonBlocks(lesson: TutorialLesson): TutorialBlock[] {
  const isShared = lesson.detail !== null
  if (!isShared) return tutorialBlocks(lesson.chapter)
  const { chapter } = lesson
  const cut = (section: TutorialSection) => {
    if (section.title.source !== FLOW) return section
    const items =
      lesson.id === 'find-strategy' ? section.items.slice(0, FOUND_AFTER) : section.items.slice(FOUND_AFTER)
    return { ...section, items }
  }
  const named = chapter.sections.filter(isFigure)
  const picturesOf = (section: TutorialSection) => {
    const from = named.slice(0, named.indexOf(section)).reduce((sum, { items }) => sum + items.length, 0)
    return chapter.pictures.slice(from, from + section.items.length)
  }
  const sections = chapter.sections.filter((section) => takes(lesson, section))
  const pictures = sections.filter(isFigure).flatMap(picturesOf)
  return tutorialBlocks({ ...chapter, sections: sections.map(cut), pictures })
}
