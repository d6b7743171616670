/*
 * Checks how the HTML of an article becomes plain lines, and when its first line is dropped as a
 * repetition of the title.
 */
import { expect, test } from 'vitest'
import { answerOf } from './answer'

// No first line here equals "Something else", so nothing is dropped and only the joining shows.
// "Fees" has 4 characters, within the 24 that a heading may have, and another line follows it, so
// it gets a colon.
test.each([
  ['a heading and its sentence', '<p>手续费</p><p>由交易所收取。</p>', '手续费：由交易所收取。'],
  ['the same in English', 'Fees<br>Charged by the exchange.', 'Fees: Charged by the exchange.'],
  ['short lines', '首先进入策略广场页面\n选择策略', '首先进入策略广场页面，选择策略'],
  [
    'a step between paragraphs',
    '<p>准备好账户。</p>1. 打开应用<p>然后开始。</p>',
    '准备好账户。\n1. 打开应用\n然后开始。',
  ],
  [
    'the steps of a list',
    '<ol><li>已连接账户</li><li><p>完成测评</p></li></ol>',
    '1. 已连接账户\n2. 完成测评',
  ],
  ['points', '<ul><li>One</li><li>Two</li></ul>', '• One\n• Two'],
  [
    'characters that HTML writes otherwise, decoded last',
    '<p>P&amp;L&nbsp;&lt; 0 &quot;&lt;b&gt;&quot; &amp;lt;</p>',
    'P&L < 0 "<b>" &lt;',
  ],
  ['nothing of scripts and styles', '<style>p{}</style><script>alert(1)</script><p>Text.</p>', 'Text.'],
])('%s', (_, html, answer) => expect(answerOf(html, 'Something else')).toBe(answer))

// "About fees" and "Fees" both reduce to "fees", which leaves an empty answer. "How are fees
// charged?" reduces to "howarefeescharged", so its heading stays.
test.each([
  ['About fees', '<p>Fees</p>', ''],
  ['关于手续费？', '<p>手续费</p><p>由交易所收取。</p>', '由交易所收取。'],
  // It says more than the title, or less.
  ['Fees', '<p>Fees are charged by the exchange.</p>', 'Fees are charged by the exchange.'],
  ['How are fees charged?', '<p>Fees</p><p>By the exchange.</p>', 'Fees: By the exchange.'],
])('under the title %j, %j answers %j', (title, html, answer) => expect(answerOf(html, title)).toBe(answer))
