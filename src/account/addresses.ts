/*
 * Reads the address service's replies into complete addresses, in which each text field is present
 * even if the reply lacks it. `emptyAddress` is both the blank form and the list of fields that
 * `readAddress` looks for.
 */
import { addressApi, type AddressBody } from '@/api/address'
import { fieldsOf } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'

/** An address for the user's prizes. */
export type Address = Required<AddressBody> & { id: string }

export const emptyAddress = (): Address => ({
  id: '',
  receiver_name: '',
  phone: '',
  province_code: '',
  province: '',
  city_code: '',
  city: '',
  district_code: '',
  district: '',
  detail: '',
  postal_code: '',
  is_default: false,
})

export function readAddress(row: unknown): Address {
  const field = fieldsOf(row)
  const address = emptyAddress()
  // A text field added to `emptyAddress` is thereby read too. The flag is left out because it
  // needs a boolean.
  for (const name of Object.keys(address) as (keyof Address)[]) {
    if (name !== 'is_default') address[name] = field.line(name)
  }
  return { ...address, is_default: field.flag('is_default') }
}

export const fetchAddresses = async () => findList(await addressApi.getList())?.map(readAddress)

/** How many addresses the user may have. */
export async function fetchAddressLimit(): Promise<number | null> {
  const max = fieldsOf(unwrapData(await addressApi.getLimit())).number('max')
  // A limit of 0 or less counts as unknown: 20 stays 20, but 0 gives null.
  return max !== null && max > 0 ? max : null
}

export const regionOf = ({ province, city, district }: Address) =>
  [province, city, district].filter(Boolean).join(' ')
