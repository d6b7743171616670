import type { Address } from '@/account/addresses'
import { addressApi } from '@/api/address'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'

/** Gives the id of the address: a new one has none before. */
export async function saveAddress({ id, ...address }: Address): Promise<string> {
  const body = {
    ...address,
    receiver_name: address.receiver_name.trim(),
    detail: address.detail.trim(),
    postal_code: address.postal_code.trim(),
  }
  const reply = id ? await addressApi.update(id, body) : await addressApi.create(body)
  return id || fieldsOf(unwrapData(reply)).id('id')
}
