/*
 * Keeps a small address book for each user of a world, with calls to list, add, edit and delete
 * addresses and to choose the default. Input passes through `read`, which checks it before
 * anything is stored. Whatever changes a book calls `settleDefault` afterwards, because adding,
 * editing or deleting can leave it with two defaults or none.
 */
import { DEMO_ID } from '../accounts.ts'
import { notFound, Refusal, type Call, type Fields } from '../call.ts'
import { textOf } from '../fields.ts'
import { del, get, post, put } from '../router.ts'
import { worldState } from '../world.ts'

/**
 * Checked when an address is added, and told to clients by the `limit` call.
 */
const LIMIT = 2

/**
 * Name and greatest length in characters. `read` takes exactly these names from the body, so an
 * `id` sent along can't replace that of the stored row.
 */
const FIELDS = [
  ['receiver_name', 64],
  ['phone', 11],
  ['province_code', 6],
  ['province', 32],
  ['city_code', 6],
  ['city', 32],
  ['district_code', 6],
  ['district', 32],
  ['detail', 255],
  ['postal_code', 6],
] as const

interface Address extends Fields {
  id: number
  is_default: boolean
}

/**
 * Each world starts with a copy, since edits change the stored object in place and would otherwise
 * reach this constant.
 */
const HOME: Address = {
  id: 1,
  receiver_name: '林一帆',
  phone: '13800138000',
  province_code: '310000',
  province: '上海市',
  city_code: '310100',
  city: '上海市',
  district_code: '310115',
  district: '浦东新区',
  detail: '世纪大道 100 号 1203 室',
  postal_code: '200120',
  is_default: true,
}

/** By user. */
const books = worldState(() => new Map<string, Address[]>([[DEMO_ID, [{ ...HOME }]]]))
/**
 * The last id given out, shared by all users of a world. It only grows, so a deleted address's id
 * isn't used again.
 */
const numbers = worldState(() => ({ last: HOME.id }))

function bookOf(call: Call): Address[] {
  const all = books(call.world)
  const book = all.get(call.user.id) ?? []
  all.set(call.user.id, book)
  return book
}

function read(call: Call) {
  const given = Object.fromEntries(FIELDS.map(([name]) => [name, textOf(call.body, name)]))
  if (!given.receiver_name || !given.province || !given.detail) {
    throw new Refusal(['请填写完整的收货信息', 'Please fill in the whole address'])
  }
  if (!/^1[3-9]\d{9}$/.test(given.phone))
    throw new Refusal(['请输入正确的手机号', 'Please enter a valid phone number'])
  // Finds the first field over its limit, whose name goes into the English message.
  const long = FIELDS.find(([name, most]) => given[name].length > most)
  if (long) throw new Refusal(['内容过长', `${long[0]} is too long`])
  return { ...given, is_default: call.body.is_default === true }
}

function one(call: Call): Address {
  const address = bookOf(call).find((it) => String(it.id) === call.params.id)
  if (!address) throw notFound(['地址不存在', 'There is no such address'])
  return address
}

/** As long as there are addresses, exactly one is the default. */
function settleDefault(book: Address[], wanted?: Address) {
  // The wish comes first, then the present default, then the oldest entry. In an empty book
  // nothing is chosen and the loop has nothing to do.
  const chosen = wanted ?? book.find((address) => address.is_default) ?? book[0]
  for (const address of book) address.is_default = address === chosen
}

const V = '/api/v1/addresses'

export const addressCalls = [
  get(`${V}/`, 'required', bookOf),
  get(`${V}/limit`, 'required', () => ({ max: LIMIT })),
  post(`${V}/`, 'required', (call) => {
    const book = bookOf(call)
    if (book.length >= LIMIT) throw new Refusal(['收货地址已达上限', 'You cannot keep more addresses'])
    const address: Address = { ...read(call), id: (numbers(call.world).last += 1) }
    book.push(address)
    // Has to follow the push: a first address sent with `is_default` false is then found as
    // `book[0]` and becomes the default after all.
    settleDefault(book, address.is_default ? address : undefined)
    return address
  }),
  put(`${V}/{id}`, 'required', (call) => {
    // `read` finishes before anything is assigned, so refused input leaves the address unchanged.
    // Clearing the flag on the default hands it to the first address, which may be this same one.
    const address = Object.assign(one(call), read(call))
    settleDefault(bookOf(call), address.is_default ? address : undefined)
    return address
  }),
  put(`${V}/{id}/default`, 'required', (call) => {
    const address = one(call)
    settleDefault(bookOf(call), address)
    return address
  }),
  del(`${V}/{id}`, 'required', (call) => {
    const book = bookOf(call)
    // `one` throws for an unknown id, so `indexOf` can't return -1 here, which would make `splice`
    // remove the last address.
    book.splice(book.indexOf(one(call)), 1)
    settleDefault(book)
    return { success: true }
  }),
]
