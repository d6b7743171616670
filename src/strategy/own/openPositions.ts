import { inTime } from '@/api/inTime'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { splitMarketPair } from '@/market/pair'
import { chooseAction, confirm, type ConfirmOptions } from '@/platform/dialogs'
import { isAbsent } from '@/session/userInfo'
import { alikeOnes, exitsText, type WaitingExit } from '@/strategy/performance/waitingExits'
import { openPnlText } from '@/strategy/record/openPnl'
import { sideText, type Side } from '@/strategy/trades/side'
import { formatMoneyText, formatTrimmedNumber } from '@/ui/format'

export interface HeldPosition {
  pair: string
  side: Side | null
  /** In coins, without a sign. */
  size: number | null
  entryPrice: number | null
  openedAt?: number | null
}

/** What a strategy is doing, at either exchange. */
export interface Standing {
  runs: boolean
  /** Null if nobody can say. */
  positions: readonly HeldPosition[] | null
  /** What they stand at together, in USDT. Null or missing if that isn't known. */
  pnl?: number | null
  /** What waits at the exchange to close them, as far as it is known: there may be more. */
  exits?: readonly WaitingExit[]
  /** In words, what else may be open, which the app can't close. */
  more?: string
  /** Why the app can't close them. */
  obstacle?: string
  /** The exchange can't be asked, so they may have been closed there. */
  isUnsure?: boolean
  /** Not all accounts can be read, but by the service's books it holds nothing on the others. */
  isByBooks?: boolean
  /** The user has had them closed, and the exchange is about to do it. */
  isClosing?: boolean
}

interface Holder {
  title: string
  /** Rejects if nobody can say. */
  fetchStanding: () => Promise<Standing>
  /** Closes everything that it holds by then. Unless the user has just agreed to that, he is asked first. */
  close: (isAgreed: boolean) => unknown
}

const CLOSE = 'strategy_close_positions_button'
const DELETE = 'strategy_open_delete_anyway'

/** In ms. The user is waiting for the answer, or has just done something else. */
const PATIENCE = 10_000

/** Null if nobody can say. */
const standingOf = ({ fetchStanding }: Pick<Holder, 'fetchStanding'>) =>
  inTime(fetchStanding(), PATIENCE).catch(() => null)

/** "BTC/USDT Long 0.05 BTC (about 4,000 USDT)", as far as it is known. */
export function heldPositionText({ pair, side, size, entryPrice }: HeldPosition): string {
  const known = [pair, side && sideText(side)]
  if (size) known.push(`${formatTrimmedNumber(size, 8)} ${splitMarketPair(pair).base}`)
  const text = known.filter(Boolean).join(' ') || '--'
  if (!size || !entryPrice) return text
  return $tr('strategy_open_worth', { position: text, value: formatMoneyText(size * entryPrice, 0) })
}

const listOf = (positions: readonly HeldPosition[]) => positions.map(heldPositionText).join('\n')

/** The positions, what waits to close each of them, and what they stand at. */
function standingText({ positions, pnl = null }: Standing, exits: readonly WaitingExit[] = []): string {
  const lines = alikeOnes(positions ?? []).flatMap((alike) => [listOf(alike), exitsText(alike, exits)])
  return [...lines, openPnlText(pnl)].filter(Boolean).join('\n')
}

type Notice = Pick<ConfirmOptions, 'title' | 'content' | 'cancelText'>

/** Offers to close open positions, or says why that can't be done here. */
async function offerToClose({ close }: Holder, notice: Notice, standing: Standing | null): Promise<void> {
  const { obstacle = '', more } = standing ?? {}
  // Where they are named, this is the question: no other follows. What a close does to one that runs, it doesn't say.
  const saysAll = Boolean(standing?.positions) && !standing?.runs
  const how = saysAll && !obstacle && $tr('strategy_open_close')
  const asked = { ...notice, content: [notice.content, how, more, $tr(obstacle)].filter(Boolean).join('\n') }
  if (obstacle) await confirm({ ...asked, confirmText: 'strategy_open_seen', showCancel: false })
  else if (await confirm({ ...asked, confirmText: CLOSE, danger: true, steady: true })) close(saysAll)
}

/** A paused strategy opens nothing new, but users must not lose sight of what is still open. */
export async function tellWhatStaysOpen(holder: Holder): Promise<void> {
  const session = currentSession()
  const standing = await standingOf(holder)
  const isSettled = standing?.runs || standing?.isClosing || standing?.positions?.length === 0
  // Who has to sign in first is asked nothing.
  if (session !== currentSession() || isAbsent() || isSettled) return
  const { title } = holder
  const isKnown = Boolean(standing?.positions)
  const notice = {
    title: $tr(isKnown ? 'strategy_open_paused_title' : 'strategy_open_paused_unknown_title', { title }),
    content: [
      $tr('strategy_pause_meaning'),
      standing?.positions ? standingText(standing, standing.exits) : $tr('strategy_open_paused_unknown'),
    ].join('\n'),
    cancelText: 'strategy_open_keep',
  }
  await offerToClose(holder, notice, standing)
}

/**
 * Asks before a deletion, after which the app couldn't close anything. If something is open, even since the user's yes,
 * he is told, and can delete the strategy after closing it. If nobody can say what is open, he decides.
 */
export async function confirmDeletion(holder: Holder, ask: () => Promise<boolean>): Promise<boolean> {
  const session = currentSession()
  const before = await standingOf(holder)
  if (session !== currentSession()) return false
  const isDoubtful = before?.positions?.length ? before.isUnsure : before?.isByBooks
  if (!before?.positions || isDoubtful)
    return (await deletesUnseen(holder, before?.obstacle)) && (await ask())
  if ((await tellWhatIsOpen(holder, before)) || !(await ask())) return false
  const now = await standingOf(holder)
  return session === currentSession() && !(await tellWhatIsOpen(holder, now))
}

/** Whether there was something to tell. */
async function tellWhatIsOpen(holder: Holder, standing: Standing | null): Promise<boolean> {
  if (!standing?.positions?.length) return false
  const title = 'strategy_open_delete_title'
  if (standing.isClosing) {
    const content = 'strategy_open_closing'
    await confirm({ title, content, confirmText: 'strategy_open_seen', showCancel: false })
    return true
  }
  const content = $tr('strategy_open_delete', { title: holder.title, positions: standingText(standing) })
  await offerToClose(holder, { title, content }, standing)
  return true
}

/** What an edit changes. Each is "" if it stays the same. */
export interface Move {
  pair: string
  /** The name of the other account. */
  account?: string
  /** In place of the sentence that names what changes. */
  lead?: string
  /** The user has just chosen the account: only what stays behind is worth a question. */
  isChosen?: boolean
  /** "Yes" starts trading. */
  starts?: boolean
  /** The user may have given it up before there is an answer: then he is asked nothing. */
  isWanted?: () => boolean
}

/**
 * Asks before another account's money is at risk, and before a strategy goes on with another coin, if that leaves a
 * position behind, or if nobody can say.
 */
export async function confirmMove(
  holder: Pick<Holder, 'title' | 'fetchStanding'>,
  { pair, account = '', lead, isChosen, starts, isWanted = () => true }: Move,
): Promise<boolean> {
  if (!pair && !account) return true
  const session = currentSession()
  const standing = await standingOf(holder)
  if (session !== currentSession() || !isWanted()) return false
  const left = standing?.positions?.filter((position) => account || position.pair !== pair)
  if ((!account || isChosen) && left?.length === 0) return true
  const next = [pair, account].filter(Boolean).join(' · ')
  const lines = [
    lead ?? $tr('strategy_move', { title: holder.title, next }),
    !left && $tr('strategy_move_unknown'),
    left?.length && $tr('strategy_move_left', { positions: listOf(left) }),
    standing?.more,
  ]
  return confirm({
    title: account ? 'strategy_move_account_title' : 'strategy_move_coin_title',
    content: lines.filter(Boolean).join('\n'),
    steady: starts,
  })
}

async function deletesUnseen({ title, close }: Holder, obstacle = ''): Promise<boolean> {
  const text = [$tr('strategy_open_delete_unknown', { title }), $tr(obstacle)].filter(Boolean).join('\n')
  const choices = obstacle ? [DELETE] : [CLOSE, DELETE]
  const choice = choices[(await chooseAction(choices, text)) ?? -1]
  if (choice === CLOSE) close(false)
  return choice === DELETE
}
