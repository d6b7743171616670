/*
 * Checks how rows from the service turn into questions, and how an answer is judged and then sent.
 * The table tests build their question through readSurveyQuestions as well, so they depend on its
 * defaults.
 */
import { expect, test } from 'vitest'
import { isAnswered, readSurveyQuestions, toWireAnswers, type Answer, type Answers } from './question'

/**
 * Each option gives its value in another way. The last one has none, so its index becomes the
 * value, "2".
 */
const options = [{ id: 1, label: 'One' }, { option_id: 'b', text: 'Two' }, { name: 'Three' }]
const questionOf = (fields: object) => readSurveyQuestions([{ id: 4, title: 'How?', options, ...fields }])[0]!

test('questions are read under each of their names, and what is none is left out', () => {
  // The second row has no id, so its position makes it "2", and its place 15 makes it optional in
  // spite of required. The third has no options and the fourth no title, so both drop out.
  const rows = [
    { questionId: 'age', question: 'How old?', choices: options },
    { title: 'How much?', question_type: 'number', input_unit: 'USDT', order_num: 15, required: true },
    { title: 'Nothing to choose' },
    { id: 9, options },
  ]
  expect(readSurveyQuestions({ data: { questions: rows } })).toMatchObject([
    {
      id: 'age',
      questionType: 'single',
      optional: false,
      options: [
        { value: '1', label: 'One' },
        { value: 'b', label: 'Two' },
        { value: '2', label: 'Three' },
      ],
    },
    { id: '2', questionType: 'number', inputUnit: 'USDT', optional: true },
  ])
})

test.each<[string, object, Answer | undefined, boolean, unknown]>([
  ['a choice', {}, '3', true, '3'],
  ['no choice', {}, undefined, false, undefined],
  ['no choice where it may be left open', { is_required: false }, undefined, true, undefined],
  ['several', { question_type: 'multiple' }, ['1', '4'], true, [1, 4]],
  ['several with codes', { question_type: 'multiple' }, ['1', 'grid'], true, [1, 'grid']],
  ['all taken back', { question_type: 'multiple' }, [], false, undefined],
  ['zero', { question_type: 'number' }, '0', true, 0],
  ['a number left open', { question_type: 'number', optional: true }, ' ', true, undefined],
  ['a number that is missing', { question_type: 'number' }, '', false, undefined],
])('%s', (_, fields, answer, valid, sent) => {
  const question = questionOf(fields)
  const answers: Answers = answer === undefined ? {} : { 4: answer }
  expect(isAnswered(question, answer)).toBe(valid)
  expect(toWireAnswers([question], answers)).toEqual(sent === undefined ? {} : { 4: sent })
})

// Being optional only excuses an empty answer. Number turns the first text into -1, which is below
// 0, and the other two into NaN.
test.each(['-1', 'much', '1,000'])('%s is no amount', (text) =>
  expect(isAnswered(questionOf({ question_type: 'number', optional: true }), text)).toBe(false),
)
