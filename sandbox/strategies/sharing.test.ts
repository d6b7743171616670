/*
 * Plays an author and a guest against each other in one sandbox world: the author publishes
 * strategies and hands out a code, the guest redeems it and runs a copy. Each test sets up its own
 * pair of users under a random world name. In the second test the order of calls matters, as every
 * answer depends on what the calls before it have granted or revoked.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../call.ts'
import { visitSandbox } from '../client.ts'

const S = '/api/v1/strategies'
const M = '/api/v1/strategy-marketplace'

async function authorAndGuest() {
  const world = `sharing-${Math.random()}`
  // Both visitors need the same world name, or the guest wouldn't find the author's strategies.
  const [author, guest] = [visitSandbox(world), visitSandbox(world)]
  await author.signIn()
  await guest.signIn('mika@torvane.app')
  const { items } = (await author.get(`${S}/?source=user&size=50`)).data
  const idOf = (status: string) => (items as Fields[]).find((row) => row.status === status)!.id as string
  return { author, guest, running: idOf('active'), resting: idOf('paused') }
}

const invite = { marketplace_access: 'public_invite' }
const accepted = { accept_user_share_risk: true }

test('what its author runs is published at once, anything else after a review', async () => {
  const { author, running, resting } = await authorAndGuest()
  expect((await author.post(`${M}/${running}/publish`, invite)).data.status).toBe('published')
  expect((await author.post(`${M}/${resting}/publish`, invite)).data.status).toBe('pending')
  expect((await author.get(`${S}/${resting}`)).data).toMatchObject({ marketplace_status: 'pending' })
})

test('a code of 8 characters lets another user read and start a strategy, until he loses his access', async () => {
  const { author, guest, running: id } = await authorAndGuest()
  await author.post(`${M}/${id}/publish`, invite)
  const { code, id: codeId } = (await author.post(`${M}/${id}/access-codes`, { max_uses: 1 })).data
  expect(code).toMatch(/^\w{8}$/)

  // The same read and start are tried before and after the code is redeemed, so that only the code
  // can explain the different answers.
  expect(await guest.get(`${S}/${id}`)).toMatchObject({ code: 20004 })
  expect(await guest.put(`${S}/${id}`, accepted)).toMatchObject({ code: 400 })
  expect(await guest.post(`${M}/${id}/redeem`, { code })).toMatchObject({ code: 0 })
  const seen = (await guest.get(`${S}/${id}`)).data
  expect(seen).toMatchObject({ user_id: '10001', marketplace_access: 'public_invite' })
  expect(seen).not.toHaveProperty('total_realized_pnl')
  const copy = (await guest.put(`${S}/${id}`, accepted)).data
  expect(copy).toMatchObject({ status: 'active', forked_from: { strategy_id: id, author_user_id: '10001' } })

  const grants = (await author.get(`${M}/${id}/access-codes/${String(codeId)}/grants`)).data.items as Fields[]
  expect(grants).toMatchObject([{ nickname: 'Mika', status: 'active' }])
  // Revoking takes the id of the grant, not that of the code, which is why the grants are listed
  // first. The guest's copy then still exists, but it's paused and can't be resumed.
  await author.post(`${M}/${id}/grants/${String(grants[0].id)}/revoke`)
  expect((await guest.get(`${S}/${String(copy.id)}`)).data.status).toBe('paused')
  expect(await guest.post(`${S}/${String(copy.id)}/resume`)).toMatchObject({ code: 400 })
})
