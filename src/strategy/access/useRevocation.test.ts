/*
 * Runs two revocations side by side and repeats one of them, with the user's answer mocked. Each
 * sending stays pending until the test resolves it by its key, which keeps both under way while
 * the repeat is tried.
 */
import { expect, test, vi } from 'vitest'
import * as dialogs from '@/platform/dialogs'
import { useRevocation } from './useRevocation'

test('a second one that the user agrees to is sent while the first is under way, and none twice', async () => {
  const confirm = vi.spyOn(dialogs, 'confirm').mockResolvedValue(true)
  const { revoking, revoke } = useRevocation('share_grants_revoke')
  const answers: Record<string, () => void> = {}
  const send = vi.fn<(key: string) => Promise<void>>(
    (key) => new Promise<void>((resolve) => (answers[key] = resolve)),
  )
  const take = (key: string) => revoke({ key, content: '', send: () => send(key), isDone: async () => false })
  const both = [take('1'), take('2')]
  // The user agrees here too, but key 1 is already in the set, so it returns false without
  // sending.
  expect(await take('1')).toBe(false)
  expect([...revoking]).toEqual(['1', '2'])
  for (const answer of Object.values(answers)) answer()
  expect(await Promise.all(both)).toEqual([true, true])
  expect(send.mock.calls).toEqual([['1'], ['2']])

  // Applies to the next question only; declining it leaves the count at two.
  confirm.mockResolvedValueOnce(false)
  expect(await take('3')).toBe(false)
  expect(send).toHaveBeenCalledTimes(2)
})
