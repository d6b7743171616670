/*
 * Feeds replies to readAnalysis and compares the sections: empty entries vanish, a known risk
 * level is translated, and raw_text is used only if no section has anything to say.
 */
import { expect, test } from 'vitest'
import { readAnalysis } from './analysis'

// An expected section is written flat, with its title key first and its lines after it.
test.each<[string, object, [title: string, ...lines: string[]][]]>([
  [
    'only what says something, as plain text',
    { report: { summary: '<b>好</b>', risk_level: 'LOW', pros: ['', '稳'], cons: [] }, raw_text: '…' },
    [
      ['strategy_detail_pages_text43', '<b>好</b>'],
      ['strategy_detail_pages_text45', '低风险'],
      ['strategy_detail_pages_text49', '稳'],
    ],
  ],
  [
    "the AI's own words where the report is empty",
    { report: { summary: ' ' }, raw_text: ' a\n  b ' },
    [['strategy_detail_pages_text57', 'a\n  b']],
  ],
  ['nothing where there is nothing', { report: null, raw_text: '' }, []],
])('an analysis shows %s', (_, data, sections) =>
  expect(readAnalysis({ data }).map(({ title, lines }) => [title, ...lines])).toEqual(sections),
)
