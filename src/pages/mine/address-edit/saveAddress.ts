import { fetchAddresses, readAddress, type Address } from '@/account/addresses'
import { addressApi, type AddressBody } from '@/api/address'
import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'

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
  const created = await sendOrFind(
    async () => fieldsOf(unwrapData(await addressApi.create(body))).id('id'),
    () => findSaved(body),
  )
  return created || (await findSaved(body).catch(() => null)) || ''
}

const contentOf = (address: Address) => JSON.stringify({ ...address, id: '', is_default: false })

/** The id of the user's address with the same text; null if there is none. */
async function findSaved(body: AddressBody): Promise<string | null> {
  const wanted = contentOf(readAddress(body))
  return (await fetchAddresses())?.find((one) => contentOf(one) === wanted)?.id ?? null
}
