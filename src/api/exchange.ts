/*
 * Links the user's exchange account, lists and removes accounts, and reads assets, positions,
 * orders and the daily analysis. Linking starts with a QR code, whose status is then polled. Only
 * the partner configuration is read without the login option.
 */
import { client, path, type Id } from './client'
import { compactBody } from './reply'

interface AssetsQuery {
  include_contract_pnl?: boolean
  pnl_start_date?: string
  pnl_end_date?: string
  pnl_calendar_month?: string
}

/**
 * These names go into the body of a POST, not into the query.
 */
interface LongPaging {
  page_no?: number
  page_size?: number
}

/** The user's account at WEEX, and how to get one. */
export const exchangeApi = {
  createWeexQrCode: () => client.post('/api/v1/exchange/weex/qrcode', {}, { auth: true }),
  /** Called every few seconds. */
  pollWeexQrCodeStatus: (query?: { qr_key?: string }) =>
    client.post('/api/v1/exchange/weex/qrcode/status', {}, { auth: true, query }),
  getAccounts: (query?: { exchange?: string }) =>
    client.get('/api/v1/exchange/accounts', { auth: true, query }),
  removeAccount: (accountId: Id) =>
    client.delete(path`/api/v1/exchange/accounts/${accountId}`, {}, { auth: true }),
  // Without `headers` the body is empty. Only the outer member is compacted: a null within the
  // headers is still sent.
  updateWeexExtraHeaders: ({ headers }: { headers?: unknown }) =>
    client.put('/api/v1/exchange/weex/extra-headers', compactBody({ headers }), {
      auth: true,
    }),

  getWeexAssets: (query?: AssetsQuery) => client.get('/api/v1/exchange/weex/assets', { auth: true, query }),
  getWeexSnapshot: () => client.get('/api/v1/exchange/weex/snapshot', { auth: true }),
  // Reads by POST, with the filters in the body. Blank filters are left out, while a zero is kept.
  getWeexPositions: (body: LongPaging & { end_created_time?: string | number } = {}) =>
    client.post('/api/v1/exchange/weex/positions', compactBody(body), { auth: true }),
  getWeexHistoryOrders: (body: LongPaging = {}) =>
    client.post('/api/v1/exchange/weex/orders/history', compactBody(body), { auth: true }),
  getWeexHistoryFills: (body: LongPaging & { contract_ids?: Id[]; limit?: number } = {}) =>
    client.post('/api/v1/exchange/weex/orders/fills', compactBody(body), { auth: true }),

  // Shares its address with the call below: GET reads today's analysis, POST has it made.
  getWeexDailyAiAnalysis: () =>
    client.get('/api/v1/exchange/weex/contract-pnl/ai-analysis/today', { auth: true }),
  generateWeexDailyAiAnalysis: () =>
    client.post('/api/v1/exchange/weex/contract-pnl/ai-analysis/today', {}, { auth: true }),

  getPartnerRegisterConfig: () => client.get('/api/v1/partner-register/config'),
}
