import { $tr, getCurrentLocale } from '@/locale'
import data from '@/locale/texts/tutorial.json'

/** The manual is long: only the pages that show it may load this module, never the start of the app. */

/** A text in the app's language, together with its Chinese original. */
export interface Line {
  source: string
  text: string
}

export interface TutorialSection {
  title: Line
  items: Line[]
}

export interface TutorialChapter {
  id: string
  title: string
  summary: string
  category: TutorialCategory
  sections: TutorialSection[]
  /** The addresses of its pictures, in the order in which the text mentions them. */
  pictures: string[]
}

export interface TutorialCategory {
  id: string
  title: string
  description: string
  chapterIds: string[]
}

/** A lesson of the beginner's path. Two lessons share a chapter. */
export interface TutorialLesson {
  id: string
  chapter: TutorialChapter
  title: string
  description: string
  points: string[]
  /** The picture of its chapter that shows what the lesson is about. */
  picture: string | undefined
  /** Set if the chapter's own title and summary would say too much. */
  detail: { title: string; summary: string } | null
}

export interface Tutorial {
  /** In the order of the manual. */
  chapters: TutorialChapter[]
  categories: TutorialCategory[]
  steps: { chapterId: string; title: string }[]
  questions: { chapterId: string; title: string }[]
  lessons: TutorialLesson[]
}

/** The whole manual in the app's language. English is a file of its own. */
export async function loadTutorial(): Promise<Tutorial> {
  const english: Record<string, string> =
    getCurrentLocale() === 'en' ? (await import('@/locale/texts/tutorial-en.json')).default : {}
  const say = (source: string) => english[source] ?? $tr(source)
  const line = (source: string): Line => ({ source, text: say(source) })

  const categories = data.tutorialCategories.map((category) => ({
    ...category,
    title: say(category.title),
    description: say(category.description),
  }))
  const chapters = data.tutorialChapters.map(({ id, title, summary, categoryId, sections }) => ({
    id,
    title: say(title),
    summary: say(summary),
    category: categories.find((category) => category.id === categoryId)!,
    sections: sections.map((section) => ({ title: line(section.title), items: section.items.map(line) })),
    pictures: picturesOf(id),
  }))
  return {
    chapters,
    categories,
    steps: data.quickStartSteps.map(({ articleId, title }) => ({ chapterId: articleId, title: say(title) })),
    questions: data.tutorialHotQuestions.map(({ chapter, question }) => ({
      chapterId: chapter,
      title: say(question),
    })),
    lessons: data.quickStartLessons.map(({ articleId, detailTitle, detailSummary, ...lesson }) => ({
      id: lesson.id,
      picture: picturesOf(articleId)[lesson.picture - 1],
      chapter: chapters.find(({ id }) => id === articleId)!,
      title: say(lesson.title),
      description: say(lesson.description),
      points: lesson.items.map(say),
      detail: detailTitle ? { title: say(detailTitle), summary: say(detailSummary ?? '') } : null,
    })),
  }
}

const names = data.tutorialImages as Record<string, string[]>

/** The app has its own pictures; an operator may keep others, under the manual's names for them. */
function picturesOf(chapterId: string): string[] {
  const base = (import.meta.env.TORVANE_TUTORIAL_IMAGES ?? '').trim()
  const folder = getCurrentLocale() === 'en' ? 'en' : 'zh'
  return (names[chapterId] ?? []).map((name) =>
    base
      ? base.replace(/\/?$/, '/') + name
      : `${import.meta.env.BASE_URL}tutorial/${folder}/${name.replace(/^tutorial-new-|\.\w+$/g, '')}.webp`,
  )
}
