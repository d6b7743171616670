import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { reloadApp } from '@/platform/system'
import LazyPage from './LazyPage.vue'
import { loadPage } from './routes'

vi.mock('./routes', () => ({
  loadPage: vi.fn<typeof loadPage>(),
  getLoadedPage: () => undefined,
  titleOf: () => '',
}))
vi.mock('@/platform/system', async (original) => ({
  ...(await original<typeof import('@/platform/system')>()),
  reloadApp: vi.fn<typeof reloadApp>(),
}))

async function show() {
  const page = mount(() => h('div', h(LazyPage, { path: '/pages/market/detail' })))
  await flushPromises()
  return { page, retry: () => page.get('[role=alert] button').trigger('click').then(flushPromises) }
}

test('a page whose code stays away although there is a network starts the app anew', async () => {
  vi.mocked(loadPage).mockRejectedValue(new Error('404'))
  const { retry } = await show()
  expect(reloadApp).not.toHaveBeenCalled()
  await retry()
  expect(reloadApp).toHaveBeenCalledOnce()
})

test('a page that breaks at its start can be tried again', async () => {
  let works = false
  vi.mocked(loadPage).mockResolvedValue({
    setup() {
      if (!works) throw new Error('broken')
      return () => 'here'
    },
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { page, retry } = await show()
  works = true
  await retry()
  expect(page.text()).toBe('here')
})
