import type { WeexAccount } from '@/account/weexConnection'
import { $tr } from '@/locale'

/** Enough of a number to recognise it: its first three characters and its last two. */
export const maskMiddle = (text: string) =>
  text.length > 5 ? `${text.slice(0, 3)}***${text.slice(-2)}` : text

/** An address keeps its domain, and at most two letters before it. */
export function maskLoginName(name: string): string {
  const at = name.indexOf('@')
  if (at < 0) return maskMiddle(name)
  const local = name.slice(0, at)
  const shown = local.length > 2 ? local.slice(0, 2) : local.slice(0, 1) || '*'
  return `${shown}***${name.slice(at)}`
}

export const weexAccountName = ({ label, loginName }: WeexAccount) =>
  label || maskLoginName(loginName) || $tr('mine_index_pages_text54')
