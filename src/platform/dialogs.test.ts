import { expect, test } from 'vitest'
import { dialogs, hideLoading, showLoading, withLoading } from './dialogs'

test('the loading of some work outlasts that of the calls in it, and ends with the work', async () => {
  const failing = withLoading('Starting', async () => {
    showLoading('Saving')
    hideLoading()
    expect(dialogs.loading?.title).toBe('Starting')
    throw new Error('refused')
  })
  expect(dialogs.loading?.title).toBe('Starting')
  await expect(failing).rejects.toThrow('refused')
  expect(dialogs.loading).toBeNull()
})
