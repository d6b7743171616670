import { bitgetApi } from '@/api/bitget'
import { isMissing } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import type { Standing } from '@/strategy/own/openPositions'
import { accountName, bitgetAccounts, bitgetAuthorizations } from '../accounts'
import { obstacleOn } from '../obstacles'
import { attributeBgPositions, type AttributedPositions } from '../records/attributedPositions'
import { fetchInstance, type BitgetInstance } from './instance'

/**
 * An instance's positions, on any account: if it has moved to another one, its positions have stayed on the old one.
 */
export async function fetchInstancePositions(
  { id, credentialId, symbol }: Pick<BitgetInstance, 'id' | 'credentialId' | 'symbol'>,
  query: { live?: boolean },
): Promise<AttributedPositions> {
  const accounts = await bitgetAccounts.get()
  const others = accounts.filter((account) => account.isActive && account.credentialId !== credentialId)
  const [rows, ...elsewhere] = await Promise.all([
    fetchRows(credentialId, query),
    ...others.map(async (account) =>
      (await fetchRows(account.credentialId, query))
        .filter(isPlainObject)
        .map((row) => ({ ...row, account_name: accountName(account) })),
    ),
  ])
  // On other accounts, only positions that name the instance belong to it.
  const left = elsewhere.flat().filter((row) => fieldsOf(row).list('contributors').length > 0)
  return attributeBgPositions([...rows!, ...left], id, symbol)
}

async function fetchRows(credentialId: string, query: { live?: boolean }): Promise<unknown[]> {
  const rows = findList(await bitgetApi.getPositions(credentialId, query))
  if (!rows) throw new Error('the reply has no list')
  return rows
}

/** What an instance is doing and holds. */
export async function fetchInstanceStanding(id: string): Promise<Standing> {
  const instance = await fetchInstance(id).catch((error: unknown) => {
    if (isMissing(error)) return null
    throw error
  })
  if (instance === undefined) throw new Error('no instance')
  if (instance === null || instance.status === 'created') return { runs: false, positions: [] }
  const { status, credentialId } = instance
  const [held] = await Promise.all([
    fetchInstancePositions(instance, { live: true }).catch(() => null),
    bitgetAuthorizations.get().catch(() => null),
  ])
  // A position that names no strategy may belong to this instance, or to the user.
  const isKnown = held && (!held.unattributed || held.own.length > 0)
  return {
    runs: status === 'enabled',
    positions: isKnown ? held.own : null,
    obstacle: obstacleOn(credentialId) ? 'bg_open_no_account' : undefined,
  }
}
