/*
 * Simulates connecting an exchange account by QR code, and reports the account's balances. A
 * binding begins with a random key, stored with the user and the time; the client then asks for
 * its status, which follows from the key's age and the scenario alone. There is no timer: the
 * account is created by the first status request that comes late enough. The account list and
 * balance requests then work from that account, until the user deletes it.
 */
import { randomBytes } from 'node:crypto'
import { notFound, Refusal, type Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { del, get, post, put } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { isoTime } from '../strategies/rows.ts'
import {
  allTrades,
  balanceOf,
  connectedAccount,
  dayName,
  dayStart,
  exchangeAccounts,
  lastDays,
  liveAccount,
  type ExchangeAccount,
} from '../strategies/wallet.ts'
import { decimal, pnlOf } from '../trading/figures.ts'
import { worldState } from '../world.ts'

const YUAN = 7.24

function accountRows(call: Call) {
  const account = connectedAccount(call)
  const wanted = call.query.get('exchange')
  // No account, or a question about another exchange, gives an empty list and not an error.
  if (!account || (wanted && wanted !== 'weex')) return []
  return [
    {
      id: account.id,
      exchange: 'weex',
      exchange_uid: account.uid,
      login_name: account.name,
      label: call.say(['主账户', 'Main account']),
      is_active: true,
      status: 'active',
      has_extra_headers: false,
      access_token_expire: isoTime(nowSeconds() + 20 * DAY),
      created_at: isoTime(account.createdAt),
    },
  ]
}

/** The account's value at the end of each day. Without a range, of the last weeks. */
function dailyAssets(call: Call, { deposit, createdAt }: ExchangeAccount) {
  const trades = allTrades(call)
  // Without a start, 60 days including today. Day names are compared as text below, so dates in
  // the query need the same form as those of dayName.
  const from = call.query.get('pnl_start_date') ?? dayName(nowSeconds() - 59 * DAY)
  const to = call.query.get('pnl_end_date') ?? dayName(nowSeconds())
  // Counted from the start of the day of creation and rounded up, so that the first day is
  // included: created yesterday at noon and asked today at 10:00, that is 34 hours or 2 days.
  const age = Math.ceil((nowSeconds() - dayStart(createdAt)) / DAY)
  return lastDays(age)
    .filter((day) => dayName(day) >= from && dayName(day) <= to)
    .map((day) => {
      // Each value includes all earlier results. A deposit of 1000 with a gain of 20 on the first
      // day and a loss of 5 on the second gives 1020, then 1015.
      const value = deposit + pnlOf(trades.filter((trade) => trade.exitTime < day + DAY))
      return { date: dayName(day), value: decimal(value, 2) }
    })
}

function assets(call: Call) {
  const account = liveAccount(call)
  const { total, available, margin, unrealized } = balanceOf(call, account)
  // In the scenario "spot" the whole value lies there, otherwise none of it. Either way, the two
  // categories add up to the total.
  const spot = scenarioOf(call.world).balance === 'spot' ? total : 0
  // The contract part is missing altogether unless the query asks for it, since spreading false
  // adds no fields.
  return {
    total_usdt: decimal(total, 2),
    total_cny: decimal(total * YUAN, 2),
    available: decimal(available, 2),
    categories: [
      { key: 'contract', total_usdt: decimal(total - spot, 2) },
      { key: 'spot', total_usdt: decimal(spot, 2) },
    ],
    request_time: isoTime(nowSeconds()),
    ...(call.query.get('include_contract_pnl') === 'true' && {
      contract_pnl: {
        position_margin: decimal(margin, 2),
        unrealized_pnl: decimal(unrealized, 2),
        daily_asset_stats: dailyAssets(call, account),
      },
    }),
  }
}

function usdtBalance(call: Call) {
  const { available, total } = balanceOf(call, liveAccount(call))
  return {
    currency: 'USDT',
    available: decimal(available),
    total_usdt: decimal(total),
    account_rights: decimal(total),
  }
}

/**
 * In milliseconds since the code was made, unlike the seconds used for accounts. A code waits for
 * 4 seconds, shows as scanned until 8, and is confirmed after that.
 */
const SCANNED_AFTER = 4000
const CONFIRMED_AFTER = 8000
const EXPIRED_AFTER = 5 * 60_000

/** Codes that wait to be scanned. After some seconds, the user's phone does that by itself. */
const bindings = worldState(() => new Map<string, { userId: string; madeAt: number }>())

function startBinding(call: Call) {
  const key = randomBytes(12).toString('hex')
  bindings(call.world).set(key, { userId: call.user.id, madeAt: Date.now() })
  return { qr_key: key, qr_url: `https://sandbox.invalid/weex/login?key=${key}` }
}

function bindingStatus(call: Call) {
  const { binding: outcome } = scenarioOf(call.world)
  const binding = bindings(call.world).get(call.query.get('qr_key') ?? '')
  const age = Date.now() - (binding?.madeAt ?? 0)
  // An unknown key has no user and is refused here, so its meaningless age is never used. Another
  // user's key gets the same answer. Codes grow too old only in the scenario "unscanned"; in
  // others, a late request still completes the binding.
  if (binding?.userId !== call.user.id || (outcome === 'unscanned' && age > EXPIRED_AFTER))
    throw new Refusal(['二维码已失效', 'The QR code is no longer valid'], { code: 10003 })
  if (outcome === 'unscanned' || age < SCANNED_AFTER) return { qr_status: 1, is_logged_in: false }
  if (age < CONFIRMED_AFTER) return { qr_status: 2, is_logged_in: false }
  if (outcome === 'refused')
    throw new Refusal(['该 WEEX 账户已绑定其他用户', 'This WEEX account is bound to another user'], {
      code: 10011,
    })
  // Reports success without a name, and ends before any account is made.
  if (outcome === 'nameless') return { qr_status: 3, is_logged_in: true }
  // A client may ask again after success: bindAccount then returns the account that exists.
  const account = bindAccount(call)
  return { qr_status: 3, is_logged_in: true, login_name: account.name, exchange_uid: account.uid }
}

function bindAccount(call: Call): ExchangeAccount {
  const accounts = exchangeAccounts(call.world)
  // An existing account keeps its id, deposit and time of creation. Only a user without one gets a
  // new account, with 1000 as deposit.
  const account = accounts.get(call.user.id) ?? {
    id: String(502 + accounts.size),
    userId: call.user.id,
    uid: `82${Date.now()}`.slice(0, 10),
    name: call.user.email || call.user.phone,
    deposit: 1000,
    createdAt: nowSeconds(),
  }
  accounts.set(call.user.id, account)
  // The scenario is changed together with the map, so that both say the user is connected.
  scenarioOf(call.world).exchange = 'connected'
  return account
}

const X = '/api/v1/exchange'

export const exchangeCalls = [
  get(`${X}/accounts`, 'required', accountRows),
  del(`${X}/accounts/{id}`, 'required', (call) => {
    const account = connectedAccount(call)
    // Without an account the left side is undefined, which is refused too. Users can thus delete
    // only their own account.
    if (account?.id !== call.params.id) throw notFound(['账户不存在', 'There is no such account'])
    exchangeAccounts(call.world).delete(call.user.id)
    return { success: true }
  }),
  get(`${X}/weex/assets`, 'required', assets),
  get(`${X}/weex/usdt-balance`, 'required', usdtBalance),
  post(`${X}/weex/qrcode`, 'required', startBinding),
  post(`${X}/weex/qrcode/status`, 'required', bindingStatus),
  put(`${X}/weex/extra-headers`, 'required', () => ({ has_extra_headers: true })),
  get('/api/v1/partner-register/config', 'none', () => ({
    enabled: true,
    register_url: 'https://sandbox.invalid/weex/register?code=TORVANE',
    invite_code: 'TORVANE',
  })),
]
