/*
 * Checks the label and the next step that follow from a survey status, a last result and a stored
 * profile. Only the survey API is mocked, so the code that reads its replies runs as well.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { saveUserInfo } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { surveyApi } from '@/api/survey'
import { fetchAssessment } from './assessment'

vi.mock('@/api/survey')
const api = vi.mocked(surveyApi)
const failed = new Error('no answer')

async function answer(data: unknown) {
  // Comparing with the one shared error lets a row of the table hold a failure in the place of
  // data.
  if (data === failed) throw failed
  return { code: 0, data }
}

beforeEach(emptyUserState)

const INCOMPLETE = 'mine_index_pages_text92'
const NONE = 'mine_index_pages_text49'
const retest = { origin: 'retest' }

test.each([
  [
    'an assessed user is what the service calls him',
    { is_completed: true },
    { user_type: 'Steady' },
    'Steady',
    retest,
  ],
  ['or what his profile says', { can_bind_weex: true }, failed, 'Careful', retest],
  ['without a status the last result tells', failed, { risk_level: 'High' }, 'High', retest],
  [
    'who has begun goes on where he was',
    { next_required_stage: 'experience_strategy' },
    { user_type: 'Old' },
    INCOMPLETE,
    { stage: 'experience_strategy', origin: 'login' },
  ],
  [
    'also within the first stage',
    { next_required_stage: 'basic', stages: [{ stage: 'basic', answeredQuestions: 2 }] },
    failed,
    INCOMPLETE,
    { stage: 'basic', origin: 'login' },
  ],
  ['who has not begun is not assessed', { next_required_stage: 'basic' }, failed, NONE, retest],
])('%s', async (_, status, result, label, next) => {
  // The profile says "Careful" in every row, yet that label is expected only where the status
  // counts as done and the result fails. The last row shows that a profile alone doesn't make a
  // user assessed.
  saveUserInfo({ id: 1, user_type_display: 'Careful' })
  api.getStatus.mockImplementation(() => answer(status))
  api.getLatest.mockImplementation(() => answer(result))
  expect(await fetchAssessment()).toEqual({ label, next })
})

// Null differs from the label for a user without an assessment: here nothing is known, so nothing
// may be claimed.
test('nobody is called unassessed because the service does not answer', async () => {
  api.getStatus.mockRejectedValue(failed)
  api.getLatest.mockRejectedValue(failed)
  expect(await fetchAssessment()).toBeNull()
})
