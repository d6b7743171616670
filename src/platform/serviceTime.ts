import { ref } from 'vue'
import { steadyNow } from './steadyClock'

/** When a reply was written, by the service's clock, and the times of the phone between which that was. */
export interface ReplyTime {
  headers: Headers
  sentAt: number
  arrivedAt: number
}

/** In ms. A phone that is less wrong than this keeps its own time, so that no countdown jumps. */
const TOLERANCE = 60_000

/** How far the service's clock is ahead of the phone's, in ms. */
const lead = ref(0)

/** A time of the phone's clock as the service's shows it. */
export const toServiceTime = (time: number) => time + lead.value

/** The time by the service's clock: for its days and deadlines, not for how long something takes on the phone. */
export const serviceNow = () => toServiceTime(steadyNow())

/** Sets the clock by a reply. It changes only if the reply can't have been written between its call and its arrival. */
export function noteServiceTime({ headers, sentAt, arrivedAt }: ReplyTime): void {
  const writtenAt = Date.parse(headers.get('Date') ?? '')
  // Somebody on the way has kept this reply for a while.
  const isKept = Number(headers.get('Age')) > 0
  if (Number.isNaN(writtenAt) || isKept) return
  const isPossible =
    writtenAt > toServiceTime(sentAt) - TOLERANCE && writtenAt < toServiceTime(arrivedAt) + TOLERANCE
  if (!isPossible) lead.value = writtenAt - arrivedAt
}
