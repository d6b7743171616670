import { beforeEach, expect, test, vi } from 'vitest'
import { ensureSurveyCompleted } from '@/account/gates'
import { aiApi } from '@/api/ai'
import { BusinessError } from '@/api/failure'
import { dialogs, toast } from '@/platform/dialogs'
import { useAiProposal } from './useAiProposal'

vi.mock('@/account/gates', () => ({ ensureSurveyCompleted: vi.fn<typeof ensureSurveyCompleted>() }))
const mayAsk = vi.mocked(ensureSurveyCompleted)
const recommend = vi.fn<typeof aiApi.recommendConfig>()

beforeEach(() => {
  mayAsk.mockReset().mockResolvedValue(true)
  vi.spyOn(aiApi, 'recommendConfig').mockImplementation(recommend)
  recommend.mockReset()
  toast('nothing')
})

test('an answer counts only for the wish that still waits for it', async () => {
  const answers: ((reply: unknown) => void)[] = []
  recommend.mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const { wish, step, proposal, ask, askAnew } = useAiProposal()
  wish.extra = '稳一点'
  const first = ask()
  await vi.waitFor(() => expect(step.value).toBe('wait'))
  askAnew()
  const second = ask()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[0]?.({ config: { name: 'old' } })
  await first
  expect(step.value).toBe('wait')
  answers[1]?.({ config: { name: 'new' } })
  await second
  expect(proposal.value?.name).toBe('new')
  askAnew()
  expect([step.value, wish.extra]).toEqual(['wish', '稳一点'])
})

test.each([
  ['an assessment that has run out is asked for, and nothing else is said', false, 'nothing'],
  ['any other refusal is told in its own words', true, '额度已用完'],
])('%s', async (_rule, completed, said) => {
  mayAsk.mockResolvedValueOnce(true).mockResolvedValueOnce(completed)
  recommend.mockRejectedValue(new BusinessError({ statusCode: 200, data: { code: 1, msg: '额度已用完' } }))
  const { step, ask } = useAiProposal()
  await ask()
  expect(mayAsk).toHaveBeenCalledTimes(2)
  expect([dialogs.toast?.text, step.value]).toEqual([said, 'wish'])
})

test('a reply without settings is a failure, not a proposal', async () => {
  recommend.mockResolvedValue({ data: { reasoning: '…' } })
  const { step, ask } = useAiProposal()
  await ask()
  expect([dialogs.toast?.text, step.value]).toEqual(['strategy_index_pages_text87', 'wish'])
})
