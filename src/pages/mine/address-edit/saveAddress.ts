import { fetchAddresses, readAddress, type Address } from '@/account/addresses'
import { addressApi, type AddressBody } from '@/api/address'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { sendOnce } from '@/session/sendOnce'

/** Returns the id of the address, which a new one doesn't have before. */
export async function saveAddress({ id, ...address }: Address): Promise<string> {
  const body = {
    ...address,
    receiver_name: address.receiver_name.trim(),
    detail: address.detail.trim(),
    postal_code: address.postal_code.trim(),
  }
  if (id) {
    await addressApi.update(id, body)
    return id
  }
  const created = await sendOnce<string>({
    what: ['address', contentOf(readAddress(body))],
    send: async () => fieldsOf(unwrapData(await addressApi.create(body))).id('id'),
    find: () => findSaved(body),
  })
  return created || (await findSaved(body).catch(() => null)) || ''
}

const contentOf = (address: Address) => JSON.stringify({ ...address, id: '', is_default: false })

/** The id of the user's address with the same text; null if there is none. Rejects if the service doesn't say. */
async function findSaved(body: AddressBody): Promise<string | null> {
  const wanted = contentOf(readAddress(body))
  const all = await fetchAddresses()
  if (!all) throw new Error('no list of addresses')
  return all.find((one) => contentOf(one) === wanted)?.id ?? null
}
