/*
 * Serves the activities and banners of the sandbox and lets a visitor join activities and claim
 * their rewards. The fixed lists give the content, while `standings` keeps, per world and user,
 * what became of each application. Joining writes `applied` or `rejected` there, and claiming
 * turns `applied` into `claimed`, so a reward has to be preceded by a successful join. Rows merge
 * the fixed content with the caller's standing, and the status calls count what a batch call could
 * still do.
 */
import { DEMO_ID } from '../accounts.ts'
import { notFound, type Call, type Text } from '../call.ts'
import { ACTIVITIES, BANNERS, type Activity, type Banner } from '../data/activities.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { isoTime } from '../strategies/rows.ts'
import { connectedAccount, dayStart } from '../strategies/wallet.ts'
import { worldState } from '../world.ts'

/**
 * No entry means that the user hasn't applied, or was turned away for a reason that isn't kept.
 * `claimed` follows `applied`, and `rejected` leaves the way open for another try.
 */
type Standing = 'applied' | 'rejected' | 'claimed'

const FULL: Text = ['名额已满', 'All seats are taken']

/** By user, their part in each activity. */
const standings = worldState(
  () =>
    new Map([
      [
        DEMO_ID,
        new Map<string, Standing>([
          ['302', 'applied'],
          ['303', 'rejected'],
        ]),
      ],
    ]),
)

/**
 * Gives the live map of the caller, so a `set` on the result is kept. Without a visitor it is a
 * fresh empty map that is stored nowhere, which lets optional calls build rows in which nothing is
 * joined.
 */
function standingsOf(call: Call): Map<string, Standing> {
  if (!call.visitor) return new Map()
  const all = standings(call.world)
  const known = all.get(call.visitor.id) ?? new Map<string, Standing>()
  // Needed for users without an entry: their new map would otherwise be lost after this call, and
  // their joins with it.
  all.set(call.visitor.id, known)
  return known
}

/**
 * Counts from the start of the current day, so 0 is the start of today, and all calls on the same
 * day give the same dates.
 */
const daysFromNow = (days: number) => isoTime(dayStart(nowSeconds()) + days * DAY)

/**
 * Both ends belong to the activity: with `from` 0 it is running today, and with `to` 0 it still
 * is. It is upcoming from `from` 1 and over at `to` -1.
 */
const statusOf = ({ from, to }: Activity) => (from > 0 ? 'upcoming' : to < 0 ? 'ended' : 'ongoing')

const picture = (id: string) => `/api/pictures/scenes/activity-${id}.svg`

/**
 * Banners without an activity pass undefined here and get false and empty texts. A claimed
 * activity is still reported as applied, since clients are told of two outcomes only.
 */
const standingRow = (call: Call, activity: Activity | undefined) => {
  const standing = activity && standingsOf(call).get(activity.id)
  const rejected = standing === 'rejected'
  return {
    is_applied: Boolean(standing) && !rejected,
    apply_status: rejected ? 'rejected' : standing ? 'applied' : '',
    apply_reject_reason: rejected && activity?.refuses ? call.say(activity.refuses) : '',
  }
}

function activityRow(call: Call, activity: Activity) {
  return {
    id: activity.id,
    title: call.say(activity.name),
    summary: call.say(activity.summary),
    body: activity.body.map((paragraph) => call.say(paragraph)),
    image_url: picture(activity.id),
    start_date: daysFromNow(activity.from),
    end_date: daysFromNow(activity.to),
    status: statusOf(activity),
    country: activity.city && call.say(['中国', 'China']),
    city: activity.city && call.say(activity.city),
    source: 'Torvane',
    source_url: activity.source,
    link: activity.link,
    cta: activity.cta && call.say(activity.cta),
    keywords: activity.tags?.map((tag) => call.say(tag)),
    ...standingRow(call, activity),
  }
}

function bannerRow(call: Call, banner: Banner) {
  // A banner may point to an activity. Then the dates, picture, body and standing come from the
  // activity; otherwise the banner's own data fill in, and missing dates count as 0, which is
  // today. `content` is a list of paragraphs in the first case and a single text in the second.
  const activity = ACTIVITIES.find((it) => it.id === banner.activityId)
  const { from = 0, to = 0 } = activity ?? banner
  return {
    id: banner.id,
    activity_id: activity?.id ?? null,
    title: call.say(banner.name),
    description: call.say(banner.about),
    content: activity?.body.map((paragraph) => call.say(paragraph)) ?? call.say(banner.about),
    image_url: picture(activity?.id ?? banner.id),
    link_url: '',
    start_time: daysFromNow(from),
    end_time: daysFromNow(to),
    published_at: daysFromNow(from),
    ...standingRow(call, activity),
  }
}

function list(call: Call) {
  const status = call.query.get('status')
  // The filter runs before the paging, so pages are cut from the matches alone. A status that
  // doesn't exist gives an empty page.
  const page = pageOf(
    call,
    ACTIVITIES.filter((activity) => !status || statusOf(activity) === status),
  )
  return { ...page, items: page.items.map((activity) => activityRow(call, activity)) }
}

/**
 * Includes rejected applications, since it asks only whether there is an entry. The order is that
 * of `ACTIVITIES`, not that of joining.
 */
function mine(call: Call) {
  const known = standingsOf(call)
  const page = pageOf(
    call,
    ACTIVITIES.filter((activity) => known.has(activity.id)),
  )
  return { ...page, items: page.items.map((activity) => activityRow(call, activity)) }
}

function banners(call: Call) {
  const page = pageOf(call, BANNERS)
  return { ...page, items: page.items.map((banner) => bannerRow(call, banner)) }
}

/**
 * Serves activities and banners alike, so the message for a missing banner speaks of an event too.
 */
function find<Row extends { id: string }>(call: Call, rows: Row[]): Row {
  const found = rows.find((row) => row.id === call.params.id)
  if (!found) throw notFound(['活动不存在', 'There is no such event'])
  return found
}

/**
 * Joins the caller to an activity, or says why that isn't possible. A second request says that the caller has already
 * joined.
 */
function join(call: Call, activity: Activity) {
  const known = standingsOf(call)
  const before = known.get(activity.id)
  // This comes before the other checks, so someone who has joined keeps getting that answer after
  // the activity ends or fills up. `claimed` counts as joined as well; a rejected caller goes on
  // and is judged again.
  if (before && before !== 'rejected') return { applied: true, already_applied: true }
  if (activity.refuses) {
    // The one refusal that is remembered, and it shows up in later rows. Being early, late or out
    // of seats is merely answered, so the caller can try again with no trace left.
    known.set(activity.id, 'rejected')
    return { applied: false, rejected: true, reject_reason: call.say(activity.refuses) }
  }
  const status = statusOf(activity)
  if (status !== 'ongoing') {
    const reason: Text =
      status === 'ended' ? ['活动已结束', 'The event is over'] : ['活动尚未开始', "The event hasn't begun"]
    return { applied: false, rejected: true, reject_reason: call.say(reason) }
  }
  if (activity.full) return { applied: false, error: call.say(FULL) }
  known.set(activity.id, 'applied')
  return { applied: true, already_applied: false }
}

/** The activities that a batch call names, or all current ones. */
function chosen(call: Call): Activity[] {
  // Ids become strings so that a number such as 302 matches the id '302'. A missing or empty list
  // selects the running activities, and ids that match nothing drop out without an error.
  const ids = Array.isArray(call.body.activity_ids) ? call.body.activity_ids.map(String) : []
  return ACTIVITIES.filter((activity) =>
    ids.length ? ids.includes(activity.id) : statusOf(activity) === 'ongoing',
  )
}

function joinAll(call: Call) {
  const items = chosen(call).map((activity) => ({
    activity_id: activity.id,
    title: call.say(activity.name),
    summary: call.say(activity.summary),
    image: picture(activity.id),
    ...join(call, activity),
  }))
  // Earlier joins count as successes too, because `join` answers them with `applied: true`. If one
  // of three was joined before, one is new and one is refused, the count is 2 of 3.
  return { success_count: items.filter((item) => item.applied).length, total: items.length, items }
}

/** What has been earned: the rewards of running activities that the caller has joined. */
const claimable = (call: Call) =>
  ACTIVITIES.filter(
    (activity) =>
      activity.reward.amount > 0 &&
      statusOf(activity) === 'ongoing' &&
      standingsOf(call).get(activity.id) === 'applied',
  )

function claimAll(call: Call) {
  const wanted = chosen(call)
  // The list is complete before the first standing changes, so marking one activity can't affect
  // which others are found. Named activities that aren't claimable are left out of the reply.
  const items = claimable(call)
    .filter((activity) => wanted.includes(activity))
    .map((activity) => {
      // Takes the activity out of `claimable`, so a second request pays nothing and counts 0.
      standingsOf(call).set(activity.id, 'claimed')
      const { type, amount, name } = activity.reward
      return {
        activity_id: activity.id,
        title: call.say(activity.name),
        claimed: true,
        validity_text: call.say(['领取后 30 天内有效', 'Valid for 30 days after claiming']),
        reward_claim: { bonus_type: type, bonus_amount: amount, bonus_name: call.say(name) },
      }
    })
  return { success_count: items.length, items }
}

function claimStatus(call: Call) {
  const connected = Boolean(connectedAccount(call))
  // Without a connected account the count is 0, which disables the button whatever has been
  // earned; the reason and the message then tell the user what to do first.
  const count = connected ? claimable(call).length : 0
  return {
    button_disabled: count === 0,
    claimable_count: count,
    pending_count: count,
    unavailable_reason: connected ? '' : 'need_weex_login',
    msg: connected
      ? ''
      : call.say(['连接 WEEX 账户后即可领取奖励', 'Connect a WEEX account to claim rewards']),
  }
}

/**
 * Counts the activities where `join` would succeed for a first-time caller. Any standing takes an
 * activity off the list, so a rejected one isn't offered again here.
 */
function joinStatus(call: Call) {
  const open = ACTIVITIES.filter(
    (it) => statusOf(it) === 'ongoing' && !it.refuses && !it.full && !standingsOf(call).has(it.id),
  )
  return { button_disabled: open.length === 0, total: open.length }
}

/**
 * The position gives the code that clients receive: Shanghai is '1' and Singapore '3'. A city
 * inserted at the front would shift them all.
 */
const CITIES: Text[] = [
  ['上海', 'Shanghai'],
  ['深圳', 'Shenzhen'],
  ['新加坡', 'Singapore'],
]

const V = '/api/v1/activities'

/**
 * In the calls with an id, `find` runs first, so an unknown id ends in "not found" before a row is
 * built or a standing is touched.
 */
export const activityCalls = [
  get(`${V}/`, 'optional', list),
  get(`${V}/mine`, 'required', mine),
  get(`${V}/{id}`, 'none', (call) => activityRow(call, find(call, ACTIVITIES))),
  post(`${V}/{id}/apply`, 'required', (call) => join(call, find(call, ACTIVITIES))),
  post(`${V}/batch-apply`, 'required', joinAll),
  post(`${V}/batch-claim-rewards`, 'required', claimAll),
  get(`${V}/batch-apply/status`, 'required', joinStatus),
  get(`${V}/batch-claim-rewards/status`, 'required', claimStatus),
  get(`${V}/countries/list`, 'none', (call) => [{ code: 'CN', name: call.say(['中国', 'China']) }]),
  get(`${V}/cities/list`, 'none', (call) =>
    CITIES.map((city, i) => ({ code: String(i + 1), name: call.say(city) })),
  ),
  get('/api/v1/banners/', 'optional', banners),
  get('/api/v1/banners/all', 'none', (call) => BANNERS.map((banner) => bannerRow(call, banner))),
  get('/api/v1/banners/{id}', 'none', (call) => bannerRow(call, find(call, BANNERS))),
]
