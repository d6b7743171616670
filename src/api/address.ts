/*
 * Offers the requests for a user's postal addresses; each one is sent with `auth`, and those for a
 * single address put its id into the path.
 */
import { client, path, type CallOptions, type Id } from './client'

/** A postal address, for prizes. */
export interface AddressBody {
  receiver_name: string
  phone: string
  province_code?: string
  province: string
  city_code?: string
  city: string
  district_code?: string
  district: string
  detail: string
  postal_code?: string
  is_default: boolean
}

/**
 * For calls that leave the same state when sent twice: updating, removing, setting the default.
 * `create` goes without it, because a second sending could add a second address.
 */
const repeatable: CallOptions = { auth: true, repeatable: true }

export const addressApi = {
  getList: () => client.get('/api/v1/addresses/', { auth: true }),
  getLimit: () => client.get('/api/v1/addresses/limit', { auth: true }),
  create: (address: AddressBody) => client.post('/api/v1/addresses/', address, { auth: true }),
  update: (id: Id, address: AddressBody) => client.put(path`/api/v1/addresses/${id}`, address, repeatable),
  remove: (id: Id) => client.delete(path`/api/v1/addresses/${id}`, {}, repeatable),
  setDefault: (id: Id) => client.put(path`/api/v1/addresses/${id}/default`, {}, repeatable),
}
