import { beforeEach, expect, test, vi } from 'vitest'
import { surveyApi } from '@/api/survey'
import { fetchSurveyResult, keepSurveyResult, readSurveyResult } from './surveyResult'
import { emptyUserState } from '@/session/userState'

vi.mock('@/api/survey')

const kept = { user_type_display: '稳健型' }
const newer = { user_type_display: '进取型' }

beforeEach(() => emptyUserState())

test.each([
  ['nothing', null, { code: 0, data: null }, null],
  ['an empty record', null, {}, null],
  ['nothing', kept, { code: 0, data: null }, kept],
  ['no type', kept, { data: { result_description: '…' } }, kept],
  ['a type', kept, { data: newer }, newer],
  ['a description', null, { data: { result_description: '…' } }, { result_description: '…' }],
])('a reply with %s, after %j was kept', async (_, before, reply, result) => {
  if (before) keepSurveyResult(before)
  vi.mocked(surveyApi.getLatest).mockResolvedValue(reply)
  expect(await fetchSurveyResult()).toEqual(result)
  expect(readSurveyResult()).toEqual(result)
})
