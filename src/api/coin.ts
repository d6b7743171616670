/*
 * Reads the list of coins, with paging and optional filters, without asking for a login.
 */
import { client, type Paging } from './client'

export const coinApi = {
  getList: (query?: Paging & { rank?: string; with_quote?: boolean }) =>
    client.get('/api/v1/coins/', { query }),
}
