/*
 * Mounts the carousel with plain slots and checks which cards it draws and when it lets a tap
 * through. The first test reads the slides by their CSS order, the second moves a fake clock past
 * a turn.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref, type Component } from 'vue'
import Carousel from './Carousel.vue'

vi.mock('@/platform/pages')
vi.mock('./useUncovered', () => ({ useUncovered: () => ref(true) }))

test.each([
  ['goes round', 0, false, [1999, 0, 1]],
  ['ends, at its first card', 0, true, [0, 1]],
  ['ends, in the middle', 900, true, [899, 900, 901]],
  ['ends, at its last card', 1999, true, [1998, 1999]],
])('one that %s draws four at most, with those next to the one in sight', (_, index, ends, near) => {
  const items = Array.from({ length: 2000 }, (_, at) => at)
  const carousel = mount(Carousel as Component, {
    props: { items, itemKey: String, label: 'Cards', index, ends },
    slots: { default: ({ item }: { item: number }) => String(item) },
  })
  // The place on screen comes from the style `order`, not from the place in the DOM, so the slides
  // are sorted before they are compared.
  const slides = carousel
    .findAll<HTMLElement>('.slide')
    .sort((a, b) => Number(a.element.style.order) - Number(b.element.style.order))
    .map((slide) => Number(slide.text()))
  expect(slides).toHaveLength(4)
  // If the first neighbour isn't drawn, `indexOf` gives -1, the slice is empty and the comparison
  // fails.
  const first = slides.indexOf(near[0]!)
  expect(slides.slice(first, first + near.length)).toEqual(near)
})

test('a tap while the cards turn by themselves, or just after, is for none of them', async () => {
  vi.useFakeTimers()
  const tap = vi.fn<() => void>()
  const carousel = mount(Carousel as Component, {
    props: { items: ['Steady', 'Bold'], itemKey: String, label: 'Cards', autoplay: 4000 },
    slots: { default: () => h('button', { onClick: tap }) },
  })
  const track = carousel.element as HTMLElement
  track.scrollBy = () => {}
  // Gives the total of taps so far, so an unchanged number means that this tap was swallowed.
  const tapsAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    await carousel.get('button').trigger('click')
    return tap.mock.calls.length
  }
  expect(await tapsAfter(3900)).toBe(1)
  expect(await tapsAfter(200)).toBe(1)
  await carousel.trigger('scroll')
  // The turn began at 4000 ms. After the scroll event, a tap at 450 ms is still swallowed and one
  // at 550 ms counts.
  expect(await tapsAfter(450)).toBe(1)
  expect(await tapsAfter(100)).toBe(2)
  vi.useRealTimers()
})
