/*
 * Checks how loadings that overlap give way to each other, through the state they share in
 * `dialogs`.
 */
import { expect, test } from 'vitest'
import { dialogs, hideLoading, leaveLoading, showLoading, withLoading } from './dialogs'

test('the loading of some work outlasts that of the calls in it, and ends with the work', async () => {
  const failing = withLoading('Starting', async () => {
    showLoading('Saving')
    // Falls back to the loading still held, "Starting".
    hideLoading()
    expect(dialogs.loading?.title).toBe('Starting')
    throw new Error('refused')
  })
  // The work has already thrown, but the cleanup waits for the `await`.
  expect(dialogs.loading?.title).toBe('Starting')
  await expect(failing).rejects.toThrow('refused')
  expect(dialogs.loading).toBeNull()
})

test('whoever doesn’t want to wait goes on, and the work too', async () => {
  const ends: (() => void)[] = []
  const saving = withLoading('Saving', () =>
    withLoading('Still saving', () => new Promise<void>((resolve) => ends.push(resolve))),
  )
  leaveLoading()
  expect(dialogs.loading).toBeNull()
  showLoading('Updating')
  expect(dialogs.loading).toEqual({ title: 'Updating' })
  // Neither loading is held any more, so the end of their work leaves "Updating" alone.
  ends[0]!()
  await saving
  expect(dialogs.loading).toEqual({ title: 'Updating' })
  hideLoading()
})
