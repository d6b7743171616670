/*
 * Creates, edits, starts, halts and deletes a user's own strategies, and turns strategies of the
 * library into own copies that run at once. A handler looks the strategy up, checks access,
 * settings and balance as its case requires, and then changes the stored strategy through the
 * functions of own.ts. `checkStart` guards the paths that begin a run and hands back the balance
 * whose total goes to `startRun`. Pausing, stopping and closing all positions end a run through
 * `endRun` instead. The replies are built from `ownRow` or cut down from it, except where a
 * template's start reply asks for less.
 */
import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { textOf } from '../fields.ts'
import { del, get, post, put } from '../router.ts'
import { findLibraryStrategy } from '../strategies/library.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { findTemplate, hasGrant, visibleStrategy, type Template } from '../strategies/marketplace.ts'
import {
  addOwn,
  endRun,
  findOwn,
  ownStrategies,
  ownStrategy,
  removeOwn,
  saveSettings,
  startRun,
  tradesOf,
  type OwnStrategy,
} from '../strategies/own.ts'
import { copyStatus, ownRow, publishedRow } from '../strategies/rows.ts'
import { isRangeGrid } from '../strategies/rangeGrid.ts'
import { startReplyOf, withoutExits } from '../strategies/startReplies.ts'
import { libraryFigures } from '../strategies/tested.ts'
import { checkAmount, DEFAULT_SETTINGS, readSettings, type Settings } from '../strategies/settings.ts'
import { CLOSING_SECONDS, flatten } from '../trading/runs.ts'
import { balanceOf, liveAccount } from '../strategies/wallet.ts'
import { canStartStrategy } from '../surveys.ts'

/**
 * An empty name keeps `before`, so an edit that leaves it out doesn't wipe it. A given name fills
 * both languages. A length of 60 passes and 61 is refused.
 */
function readName(call: Call, before: Text): Text {
  const name = textOf(call.body, 'name')
  if (name.length > 60)
    throw new Refusal(['策略名称不能超过60个字符', 'The name must have at most 60 characters'])
  return name ? [name, name] : before
}

/**
 * An empty description falls back to `before` too, so it can't clear the old one. No length limit
 * applies here.
 */
function readAbout(call: Call, before: Text): Text {
  const about = textOf(call.body, 'description')
  return about ? [about, about] : before
}

function create(call: Call) {
  const name = readName(call, ['', ''])
  if (!name[0]) throw new Refusal(['请输入策略名称', 'Please enter a name'])
  // An empty id is stored as null, meaning no template. The lookup needs a text, so it gets the
  // empty one back.
  const templateId = textOf(call.body, 'template_id') || null
  checkAccess(call, findTemplate(call, templateId ?? ''))
  // The strategy is only stored here. No run starts, so neither the account nor the balance is
  // checked.
  const strategy = addOwn(call, {
    name,
    about: readAbout(call, ['', '']),
    settings: readSettings(call.body, DEFAULT_SETTINGS),
    source: textOf(call.body, 'source') || 'user',
    templateId,
  })
  return ownRow(call, strategy)
}

/** For a strategy that needs an invitation, the user must have redeemed a code. */
function checkAccess(call: Call, template: Template | undefined) {
  // A missing template passes, so callers can hand over the result of a lookup that found nothing.
  if (template?.access === 'public_invite' && !hasGrant(call, template.id)) {
    throw new Refusal(['该策略需要访问码', 'This strategy takes an access code'])
  }
}

/** What must be in order before anything trades with real money. What closes an open position needs none. */
export function checkStart(call: Call, settings: Settings, own?: OwnStrategy) {
  // The first check that fails decides the refusal: amount, then account, then assessment, then
  // balance.
  checkAmount(settings)
  const account = liveAccount(call)
  if (!canStartStrategy(call.world, call.user.id)) {
    throw new Refusal(['启动策略前需先完成测评问卷', 'Complete the assessment before starting a strategy'])
  }
  const balance = balanceOf(call, account)
  // Only a caller that passes `own` gets this exemption. With one open trade, its strategy may
  // start even at an available balance of 0.
  const holds = own && tradesOf(own).some(({ open }) => open)
  if (balance.available <= 0 && !holds) {
    throw new Refusal(['合约账户可用余额不足', 'The futures account has no available balance'])
  }
  return balance
}

/** The app recognises these refusals by their Chinese words, in either language. */
const inChinese = (text: string) => new Refusal([text, text], { code: 1 })

/** A running strategy can't change its pair, and all strategies that run on one pair must have the same leverage. */
function checkEdit(call: Call, own: OwnStrategy, after: Settings) {
  const { symbol, leverage } = after
  // Compared as text, so a leverage of 10 and one of '10' count as the same. An edit that touches
  // none of the three passes without a look at other strategies.
  const isMoved = ['symbol', 'leverage', 'trade_mode'].some(
    (key) => String(own.settings[key]) !== String(after[key]),
  )
  if (!isMoved) return
  if (own.status === 'active') throw inChinese('策略运行中不允许修改杠杆、交易对或交易模式')
  // Only active strategies can conflict. If another one runs on the new pair at 5x, moving this
  // one there at 10x is refused, while 5x passes.
  const other = ownStrategies(call.world, call.user.id).find(
    (it) =>
      it !== own &&
      it.status === 'active' &&
      it.settings.symbol === symbol &&
      Number(it.settings.leverage) !== Number(leverage),
  )
  if (other)
    throw inChinese(
      `策略配置冲突：“${other.name[0]}”正以 ${other.settings.leverage}x 运行于 ${symbol}，杠杆须一致`,
    )
}

const followSummary = (templateId: string | null) => {
  const template = findLibraryStrategy(templateId ?? '')
  if (!template) return null
  const { win_rate_7d, return_7d } = libraryFigures(template)
  return { win_rate_7d, return_7d }
}

/** Copies a strategy of the library for the user, and starts the copy. */
function startCopy(call: Call, template: Template): OwnStrategy {
  // The checks come before `addOwn`, so a refusal leaves no copy behind. Even a name that is too
  // long throws while the arguments are built, before the copy is stored.
  checkAccess(call, template)
  const given = readSettings(call.body, template.settings)
  const settings = startReplyOf(template.id).dropsExits ? withoutExits(given, call.body) : given
  const { total } = checkStart(call, settings)
  const copy = addOwn(call, {
    name: readName(call, template.name),
    about: readAbout(call, template.about),
    settings,
    templateId: template.id,
  })
  startRun(copy, total)
  return copy
}

/**
 * `names` picks the reply: 'nothing' gives null, 'copy' gives the id of the copy, any other
 * non-empty value gives the id of the template, and an empty one gives the full row.
 */
function startedRow(call: Call, copy: OwnStrategy, { id }: Template) {
  const { names } = startReplyOf(id)
  if (names === 'nothing') return null
  const follow_summary = followSummary(id)
  return names
    ? { id: names === 'copy' ? copy.id : id, follow_summary }
    : { ...ownRow(call, copy), forked_from_id: id, follow_summary }
}

/**
 * Saves a strategy. One from the library is copied for the user, and the copy starts. One of the user's own starts
 * only if the call comes from a start, which the accepted risk shows.
 */
function save(call: Call) {
  // The library is asked first, so an id found there never reaches the user's own strategies.
  const template = findTemplate(call, call.params.id)
  const accepted = call.body.accept_user_share_risk === true
  if (template) {
    if (!accepted) {
      throw template.access
        ? new Refusal(['请先确认社区策略风险', 'Accept the risk of a shared strategy first'])
        : new Refusal(['当前操作没有权限', 'No permission'], { code: 20004 })
    }
    return startedRow(call, startCopy(call, template), template)
  }
  const own = ownStrategy(call)
  const settings = readSettings(call.body, own.settings)
  // `balance` doubles as the sign of a start: it is set only if the risk was accepted, and then
  // the run begins after the save.
  const balance = accepted ? checkStart(call, settings) : undefined
  if (!balance) checkEdit(call, own, settings)
  own.name = readName(call, own.name)
  own.about = readAbout(call, own.about)
  // `startRun` is given just the strategy and the total, so the new settings must be saved before
  // it.
  saveSettings(own, settings)
  if (balance) startRun(own, balance.total)
  return { ...ownRow(call, own), forked_from_id: null, follow_summary: followSummary(own.templateId) }
}

/** Whoever starts a strategy of the library that he has just saved runs two copies. */
function start(call: Call) {
  const template = findTemplate(call, call.params.id)
  if (template) return statusRow(call, startCopy(call, template))
  const own = ownStrategy(call)
  // Access is checked at each start and resume, not only when the strategy was created.
  checkAccess(call, findTemplate(call, own.templateId ?? ''))
  const { total } = checkStart(call, own.settings, own)
  startRun(own, total)
  return statusRow(call, own)
}

const statusRow = (call: Call, own: OwnStrategy) => {
  const { id, status, user_run_status, runtime } = ownRow(call, own)
  return { id, status, user_run_status, runtime }
}

/**
 * Builds the handler for one target status. A draft has no run to end and is refused; the other
 * statuses go on to `endRun`.
 */
const halt = (status: 'paused' | 'stopped') => (call: Call) => {
  const own = ownStrategy(call)
  if (own.status === 'draft') throw new Refusal(['策略尚未启动', 'The strategy has not been started'])
  endRun(own, status)
  return statusRow(call, own)
}

function runStatus(call: Call) {
  const own = findOwn(call.world, call.params.id)
  // The lookup isn't limited to the caller, so ownership decides: the owner gets the status row,
  // others only the run status from the published row.
  if (own?.ownerId === call.user.id) return statusRow(call, own)
  if (own)
    return { id: own.id, user_run_status: publishedRow(call, visibleStrategy(call)).user_run_status ?? null }
  const template = namedLibraryStrategy(call)
  if (!template) throw notFound(['策略不存在', 'There is no such strategy'])
  // For a library strategy, the status is that of the caller's copy, or null without one. The
  // template decides whether it is sent as `status` or as `user_run_status`.
  const status = copyStatus(call, template.id) ?? null
  return {
    id: template.id,
    ...(startReplyOf(template.id).hidesRun ? { status } : { user_run_status: status }),
  }
}

function closeAll(call: Call) {
  const own = ownStrategy(call)
  liveAccount(call)
  if (isRangeGrid(own.settings)) throw new Refusal(['区间网格请到 WEEX 平仓', 'Close a range grid at WEEX'])
  const closed = flatten(own, CLOSING_SECONDS)
  // With nothing to close, an active strategy keeps running.
  if (!closed) return { closed: false, closed_count: 0, paused: false }
  // Closing three positions of an active strategy gives a count of 3 and `paused: true`. One that
  // was already stopped stays stopped and reports false.
  if (own.status === 'active') endRun(own, 'paused')
  return { closed: true, closed_count: closed, paused: own.status === 'paused' }
}

const S = '/api/v1/strategies'

export const strategyRunCalls = [
  post(`${S}/`, 'required', create),
  put(`${S}/{id}`, 'required', save),
  del(`${S}/{id}`, 'required', (call) => {
    removeOwn(call.world, ownStrategy(call))
    return { success: true }
  }),
  get(`${S}/{id}/status`, 'required', runStatus),
  post(`${S}/{id}/start`, 'required', start),
  post(`${S}/{id}/resume`, 'required', start),
  post(`${S}/{id}/pause`, 'required', halt('paused')),
  post(`${S}/{id}/stop`, 'required', halt('stopped')),
  post(`${S}/{id}/close-positions`, 'required', closeAll),
]
