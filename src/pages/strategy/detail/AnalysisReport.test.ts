/*
 * Mounts the analysis report under a fake clock and checks when it asks the AI and what it then
 * says. The request goes out only after a short wait, so each step moves the clock on before it
 * looks at the result.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { aiApi } from '@/api/ai'
import AnalysisReport from './AnalysisReport.vue'

vi.mock('@/platform/pages')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const open = () => mount(AnalysisReport, { props: { id: '7' } })
/**
 * Moves the clock on by a second, then lets pending promises settle so that the answer has reached
 * the text.
 */
const afterPause = async () => {
  await vi.advanceTimersByTimeAsync(1000)
  await flushPromises()
}

test('who closes the analysis at once has asked nothing', async () => {
  const analyze = vi.spyOn(aiApi, 'analyze').mockResolvedValue({})
  open().unmount()
  await afterPause()
  expect(analyze).not.toHaveBeenCalled()
})

test('an analysis that says nothing, or fails, is told with another try', async () => {
  const analyze = vi.spyOn(aiApi, 'analyze').mockResolvedValueOnce({ data: { report: {} } })
  const report = open()
  await afterPause()
  expect(report.text()).toContain('暂无分析结果')
  analyze.mockRejectedValueOnce(new Error('gone'))
  await report.get('button').trigger('click')
  await afterPause()
  expect(report.text()).toContain('分析请求失败')
  analyze.mockResolvedValueOnce({ data: { report: { summary: '稳' } } })
  await report.get('button').trigger('click')
  await afterPause()
  expect(report.text()).toContain('稳')
})
