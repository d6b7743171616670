/*
 * Checks the address of a strategy's page: blank values are left out, the status 'running' isn't
 * passed on, and a blank id gives the bare path.
 */
import { expect, test } from 'vitest'
import { buildStrategyDetailUrl } from './detailPage'

test.each([
  [42, { userRunStatus: 'Paused', from: 'ai_recommend' }, '?id=42&userRunStatus=paused&from=ai_recommend'],
  ['42', { userRunStatus: 'running', from: ' ' }, '?id=42'],
  [' ', { from: 'ai_recommend' }, ''],
])('strategy "%s" with %j opens at "%s"', (id, options, query) =>
  expect(buildStrategyDetailUrl(id, options)).toBe(`/pages/strategy/detail${query}`),
)
