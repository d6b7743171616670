/*
 * Pins down the request that each listed API call sends. A stub in place of fetch writes method,
 * address, body and a mark for the login into `sent`, and each row of the table pairs such a line
 * with the call that has to produce it. The stub answers with code 0, so the call can resolve and
 * only the outgoing side is judged. `sent` is shared by all rows and overwritten by each request.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { activityApi } from './activity'
import { aiApi } from './ai'
import { authApi } from './auth'
import { bitgetApi } from './bitget'
import { bitgetMarketApi } from './bitgetMarket'
import { exchangeApi } from './exchange'
import { marketApi } from './market'
import { partnerApplicationApi } from './partnerApplication'
import { storeTokens } from './session'
import { strategyApi } from './strategy'
import { surveyApi } from './survey'

let sent = ''

beforeEach(() => {
  // A login is stored for every row. A line without 'signed in' therefore shows that the call
  // itself leaves the token out, not that there was none to send.
  storeTokens('token', '')
  vi.stubGlobal('fetch', async (url: string, { method, headers, body }: RequestInit) => {
    // Cuts off scheme and host, so the expected lines don't depend on the base address that is
    // configured.
    const target = url.slice(url.indexOf('/api/'))
    // The Headers object accepts a plain object as well as a list, and finds the name in upper or
    // lower case.
    const login = new Headers(headers).has('token') ? ' signed in' : ''
    // The filter removes a missing body, which would otherwise leave a blank at the end of the
    // line for reads.
    sent = [method, target, body].filter(Boolean).join(' ') + login
    // Each request gets a new Response, because a body can be read only once.
    return new Response('{"code":0}')
  })
})

// The calls are wrapped in functions so that they run inside the test, after the stub is in place.
// Many rows mark a border between what is sent and what is dropped. The activity ids ' 12 ',
// 'abc', null, 'NaN' and 5 go out as 12, 'abc' and 5, and of the message ids '12', 'x', 0, -3 and
// 5 only 12 and 5 remain. A null venue is sent while an empty account reference isn't, and a
// max_uses of null goes out as 0.
test.each<[string, () => Promise<unknown>]>([
  [
    'POST /api/v1/auth/login {"username_or_email":"ann","password":"x","remember_me":false}',
    () => authApi.login({ username: 'ann', password: 'x', remember_me: false }),
  ],
  [
    'POST /api/v1/auth/register {"phone":"139","password":"x","verification_code":"7"}',
    () => authApi.register({ email: '', phoneNumber: '139', password: 'x', code: '7' }),
  ],
  [
    'POST /api/v1/auth/send-sms-code {"phone":"139","action":"verify"}',
    () => authApi.sendSmsCode({ phone: '139', scene: 'register' }),
  ],
  [
    'POST /api/v1/auth/send-sms-code {"phone":"139","action":"login"}',
    () => authApi.sendSmsCode({ phone: '139' }),
  ],
  [
    'POST /api/v1/auth/send-sms-code {"phone":"139","action":"Bind"}',
    () => authApi.sendSmsCode({ phone: '139', action: ' Bind ' }),
  ],
  [
    'PUT /api/v1/auth/me/venue {"venue":null} signed in',
    () => authApi.updateVenue({ venue: null, accountRef: '' }),
  ],
  [
    'PUT /api/v1/auth/me/venue {"venue":"weex"} signed in',
    () => authApi.updateVenue({ currentVenue: 'weex' }),
  ],
  [
    'PUT /api/v1/auth/me {"nickname":"Ann","avatar_url":"","wechat_id":null} signed in',
    () => authApi.updateMe({ nickName: 'Ann', wechat_id: null, avatarUrl: '' }),
  ],
  [
    'POST /api/v1/activities/batch-apply {"activity_ids":[12,"abc",5]} signed in',
    () => activityApi.batchApply([' 12 ', 'abc', null, 'NaN', 5]),
  ],
  ['POST /api/v1/activities/batch-claim-rewards {} signed in', () => activityApi.batchClaimRewards()],
  ['GET /api/v1/survey/questions', () => surveyApi.getQuestions('')],
  [
    'POST /api/v1/survey/submit {"stage":1,"answers":{"3":9}} signed in',
    () =>
      surveyApi.submit({
        stage: 1,
        answers: [{ question_id: 3, option_id: 7 }, { questionId: 3, value: 9 }, { id: 4 }],
      }),
  ],
  [
    'GET /api/v1/market/tickers?symbols=BTCUSDT%2CETHUSDT',
    () => marketApi.getTickers({ symbols: ['BTCUSDT', '', 'ETHUSDT'] }),
  ],
  [
    'POST /api/v1/partner-applications/ {"registered":false,"name":"Ann","cooperation_types":[]} signed in',
    () => partnerApplicationApi.create({ name: 'Ann', email: '', registered: false, cooperation_types: [] }),
  ],
  ['GET /api/v1/strategies/library signed in', () => strategyApi.getLibrary()],
  ['PUT /api/v1/strategies/7/share?is_public=false {} signed in', () => strategyApi.share(7, false)],
  [
    'PUT /api/v1/strategies/7/auto-tune?enabled=true&interval=6 {} signed in',
    () => strategyApi.toggleAutoTune(7, true),
  ],
  [
    'POST /api/v1/strategy-marketplace/7/access-codes {"duration_days":0,"max_uses":0,"code_label":"Ann"} signed in',
    () => strategyApi.createAccessCode(7, { duration_days: 0, max_uses: null, code_label: ' Ann ' }),
  ],
  [
    'POST /api/v1/strategy-marketplace/strategy/grants/grant/revoke {} signed in',
    () => strategyApi.revokeGrant('grant', 'strategy'),
  ],
  [
    'POST /api/v1/ai/recommend-config {"symbol":"ETHUSDT","direction":"short","timeframe":"4H","exchange":"weex"} signed in',
    () => aiApi.recommendConfig({ symbol: 'eth-usdt', direction: '做空', period: '4h' }),
  ],
  [
    'POST /api/v1/ai/chat-recommend {"limit":3,"system_count":0,"ai_count":2,"conversation_id":9} signed in',
    () => aiApi.chatRecommend({ conversation_id: 9, limit: 3, system_count: 0 }),
  ],
  [
    'DELETE /api/v1/ai/conversations/9/messages/batch {"message_ids":[12,5]} signed in',
    () => aiApi.removeConversationMessages(9, ['12', 'x', 0, -3, 5]),
  ],
  [
    'POST /api/v1/exchange/weex/qrcode/status?qr_key=k {} signed in',
    () => exchangeApi.pollWeexQrCodeStatus({ qr_key: 'k' }),
  ],
  [
    'POST /api/bg/v1/accounts {"venue":"bitget","api_key":"k","secret":"s","passphrase":""} signed in',
    () => bitgetApi.createAccount({ api_key: ' k ', secret: 's', label: ' ' }),
  ],
  ['DELETE /api/bg/v1/accounts/7?force=true signed in', () => bitgetApi.removeAccount(7, { force: true })],
  ['GET /api/bg/v1/portfolio/7/orders/history signed in', () => bitgetApi.getOrdersHistory(7, {})],
  [
    'GET /api/bg/v1/portfolio/7/orders/history?page=1&end_time_ms=9&only_close=true signed in',
    () => bitgetApi.getOrdersHistory(7, { page: 1, start_time_ms: '0', end_time_ms: 9.7, only_close: true }),
  ],
  [
    'GET /api/bg/v1/instances/7/lots?page=2&state=open&live=true signed in',
    () => bitgetApi.getInstanceLots(' 7 ', { live: true, state: ' open ', page: 2 }),
  ],
  [
    'POST /api/bg/v1/instances/7/edit-apply?resume=false {"a":1} signed in',
    () => bitgetApi.editApplyInstance(7, { a: 1 }, false),
  ],
  ['GET /api/bg/v1/strategies?venue=bitget signed in', () => bitgetApi.getStrategyPlaza()],
  [
    'GET /api/bg/v1/market/candles?symbol=BTCUSDT&closed_only=true',
    () => bitgetMarketApi.getCandles({ symbol: 'BTCUSDT' }),
  ],
])('%s', async (expected, call) => {
  // Waiting for the call first means that a rejected one fails the row with its own error. The
  // lines are then compared as whole texts, so the order of the fields in the body and in the
  // address counts too. Moving a field in one of the request builders can break a row here
  // although the service would see the same values.
  await call()
  expect(sent).toBe(expected)
})
