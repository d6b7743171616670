/*
 * Checks the HTML of whole answers, and that a growing text drawn step by step gives the same HTML
 * as rendering it at once. One test compares the styles themselves. The tables of cases strip them
 * with `plain`, so that a change of look leaves the expected markup alone.
 */
import { expect, test } from 'vitest'
import { drawGrowing } from './growing'
import { renderMarkdown } from './markdown'

/** What is left of the HTML without its look. */
const plain = (text: string) => renderMarkdown(text).replace(/ style="[^"]*"/g, '')
const block = (html: string) => `<div>${html}</div>`
/**
 * A list is a div of rows, with a span each for mark and item. Two lists are two outer divs, so
 * the cases below tell one list that goes on from two.
 */
const list = (...rows: [string, string][]) =>
  block(rows.map(([mark, item]) => block(`<span>${mark}</span><span>${item}</span>`)).join(''))

test('each theme has its look', () => {
  expect(renderMarkdown('# Hi', 'dark')).toBe(
    '<h1 style="margin:12px 0 6px;font-weight:700;line-height:1.4;font-size:20px;color:#ffffff;">Hi</h1>',
  )
  expect(renderMarkdown('a', 'light')).toContain('color:rgba(16,24,40,0.88);')
  expect([undefined, '', ' \n\t\n'].map((text) => renderMarkdown(text))).toEqual(['', '', ''])
})

// A quote keeps its line break as it is, while a paragraph turns it into `<br/>`.
test.each([
  ['a heading needs its blank', '#a\n####### b', block('#a<br/>####### b')],
  ['a list goes on under any mark', '- a\n+ b\n\n- - -', list(['•', 'a'], ['•', 'b']) + list(['•', '- -'])],
  ['numbers stay as written', '1. a\n03. b\n\n7. c', list(['1.', 'a'], ['3.', 'b']) + list(['7.', 'c'])],
  ['a quote keeps its lines', '> a\n> b\nc', block('a\nb') + block('c')],
  [
    'an open code block runs to the end',
    'a\n```js\n<b>*x*\n\n# y',
    block('a') + block(block('js') + '&lt;b&gt;*x*\n\n# y'),
  ],
  ['only its own fence ends a code block', '````\n```\n````\nb', block('```') + block('b')],
  ['three stars are a rule', 'a\n***\nb', block('a') + block('') + block('b')],
])('%s', (_, text, html) => expect(plain(text)).toBe(html))

test.each([
  ['***a*** **b** *c*', '<strong><em>a</em></strong> <strong>b</strong> <em>c</em>'],
  [
    '___a___ __b__ _c_ snake_case_name',
    '<strong><em>a</em></strong> <strong>b</strong> <em>c</em> snake_case_name',
  ],
  ['2 * 3 * 4', '2 <em> 3 </em> 4'],
  ['`a*b*c`', '<code>a<em>b</em>c</code>'],
  ['[text](javascript:x) [](y)', '<a>text</a> [](y)'],
  ['![](https://x.y/a_b_c.png "t") _d_', '<img src="https://x.y/a_b_c.png" alt="" /> <em>d</em>'],
  ['<img onerror="x">', '&lt;img onerror=&quot;x&quot;&gt;'],
])('within a line, %s', (text, html) => expect(plain(text)).toBe(block(html)))

test('an answer that grows reads at each step as if it were whole', () => {
  // A step that ends between `\r` and `\n` leaves "# Plan\r" as the known text. The next one is "#
  // Plan\n", which doesn't begin with it, so everything is parsed anew.
  const text =
    '# Plan\r\nOne\n1. a\n2. b\n\n- x\n---\n- y\n> q\n>\n```js\ncode\n``\n```\n## *End*\n***\n12. z\n1\n```\nopen'
  const draw = drawGrowing('dark')
  for (let end = 1; end <= text.length; end += 1) {
    const soFar = text.slice(0, end)
    expect(draw(soFar).join('')).toBe(renderMarkdown(soFar))
  }
  // The same `draw` gets a text that doesn't continue the last one, so no block may be kept.
  expect(draw('another').join('')).toBe(renderMarkdown('another'))
})
