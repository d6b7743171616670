/*
 * Checks the pace of typing and that cuts leave whole characters, with fake timers in place of
 * real waiting.
 */
import { expect, test, vi } from 'vitest'
import { cutText, shorten } from '@/assistant/cutText'
import { typeOut } from './typeOut'

test('five letters at a time, and no cut goes through an emoji', async () => {
  vi.useFakeTimers()
  const steps: string[] = []
  const typing = typeOut((text) => steps.push(text))
  typing.add('123456789012')
  // Three ticks of 30 ms: 5, 10, then all 12 letters.
  await vi.advanceTimersByTimeAsync(90)
  expect(steps).toEqual(['12345', '1234567890', '123456789012'])

  const family = '👨‍👩‍👧'
  steps.length = 0
  // The slice cuts the rocket in half; its first half is held back until the second arrives.
  typing.add(`ab${family}🚀`.slice(0, -1))
  await vi.advanceTimersByTimeAsync(300)
  const finished = typing.finish()
  typing.add('🚀'.slice(1))
  await vi.advanceTimersByTimeAsync(300)
  await finished
  // The first 12 letters were typed earlier. The family is longer than five units, yet appears in
  // one step.
  expect(steps.map((text) => text.slice(12))).toEqual(['ab', `ab${family}`, `ab${family}🚀`])
  vi.useRealTimers()
})

test.each([
  ['abc', 3, 'abc'],
  ['abcd', 3, 'abc...'],
  ['ab🚀d', 3, 'ab...'],
  ['🚀abc', 1, '🚀...'],
])('%s in %d units is %s', (text, length, short) => expect(shorten(text, length)).toBe(short))
test('what fits is not touched', () => expect(cutText('', 5)).toBe(''))
