/*
 * Serves the help articles, videos and site texts, which come from fixed lists, and collects the
 * feedback of users per world. Ids in the lists are positions plus one: `placeOf` turns an id back
 * into a position, and `article` and `video` build the row for it. The content needs no sign-in,
 * while feedback does. `hasSentFeedback` lets the growth tasks see whether a user has written.
 */
import { notFound, Refusal, type Call } from '../call.ts'
import { HELP_ARTICLES, SITE_CONTENTS, VIDEO_CATEGORIES, VIDEOS } from '../data/help.ts'
import { textOf } from '../fields.ts'
import { pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { worldState } from '../world.ts'

const article = (call: Call, at: number) => ({
  id: String(at + 1),
  title: call.say(HELP_ARTICLES[at].title),
  content: call.say(HELP_ARTICLES[at].content),
})

/**
 * `call.say` picks the language part of the file name here, so the film and its poster match the
 * language of the texts.
 */
const video = (call: Call, at: number) => {
  const { name, category, title, summary, duration, orientation } = VIDEOS[at]
  const file = `/api/pictures/videos/${name}-${call.say(['zh', 'en'])}`
  return {
    id: at + 1,
    category_id: category + 1,
    title: call.say(title),
    summary: call.say(summary),
    video_url: `${file}.mp4`,
    poster_url: `${file}.webp`,
    duration_text: duration,
    orientation,
  }
}

/** The position in a list that the call's id stands for. */
function placeOf(call: Call, rows: unknown[]): number {
  // "1" gives 0; "0" and text that isn't a number give no key of the array and are refused.
  const at = Number(call.params.id) - 1
  if (!(at in rows)) throw notFound()
  return at
}

function videos(call: Call) {
  const category = call.query.get('category_id')
  // Categories are stored from 0 but sent from 1, so `category_id=1` selects the videos with
  // category 0.
  const found = VIDEOS.flatMap((it, at) => (!category || String(it.category + 1) === category ? [at] : []))
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((at) => video(call, at)) }
}

interface Feedback {
  id: string
  userId: string
  content: string
  created_at: string
}

const FEEDBACK_LENGTH = 500

const feedbacks = worldState<Feedback[]>(() => [])

export const hasSentFeedback = (call: Call) => feedbacks(call.world).some((it) => it.userId === call.user.id)

function sendFeedback(call: Call) {
  const content = textOf(call.body, 'content')
  if (!content) throw new Refusal(['请输入反馈内容', 'Please enter your feedback'])
  // Exactly 500 passes. `length` counts UTF-16 units, so an emoji outside the basic plane takes
  // two.
  if (content.length > FEEDBACK_LENGTH) throw new Refusal(['反馈内容过长', 'Your feedback is too long'])
  const all = feedbacks(call.world)
  // Newest first, which the return below relies on. The id is computed before the insertion: with
  // two entries present, the new one gets "3".
  all.unshift({
    id: String(all.length + 1),
    userId: call.user.id,
    content,
    created_at: new Date().toISOString(),
  })
  return all[0]
}

export const helpCalls = [
  get('/api/v1/help-articles/', 'none', (call) => {
    const page = pageOf(call, [...HELP_ARTICLES.keys()])
    return { ...page, items: page.items.map((at) => article(call, at)) }
  }),
  get('/api/v1/help-articles/{id}', 'none', (call) => article(call, placeOf(call, HELP_ARTICLES))),
  get('/api/v1/video-categories', 'none', (call) =>
    VIDEO_CATEGORIES.map((name, i) => ({
      id: i + 1,
      name: call.say(name),
      video_count: VIDEOS.filter((it) => it.category === i).length,
    })),
  ),
  get('/api/v1/videos/', 'none', videos),
  get('/api/v1/videos/{id}', 'none', (call) => video(call, placeOf(call, VIDEOS))),
  get('/api/v1/site-contents/{key}', 'none', (call) => {
    // Without `hasOwn`, a key such as "constructor" would find a property inherited from
    // `Object.prototype`.
    const found = Object.hasOwn(SITE_CONTENTS, call.params.key) ? SITE_CONTENTS[call.params.key] : null
    if (!found) throw notFound()
    return { key: call.params.key, title: call.say(found.title), content: call.say(found.content) }
  }),
  post('/api/v1/feedbacks/', 'required', sendFeedback),
  get('/api/v1/feedbacks/', 'required', (call) =>
    pageOf(
      call,
      feedbacks(call.world).filter((it) => it.userId === call.user.id),
    ),
  ),
]
