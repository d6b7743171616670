/*
 * Covers turning markup into plain text, by replacing marks and, for `lineOf`, by parsing, which
 * needs a `DOMParser`.
 */
import { expect, test } from 'vitest'
import { firstPlainText, lineOf, plainTextOf } from './plainText'

// `ul` isn't among the replaced tags, so it stays, and the line break from `</li>` is kept inside
// it.
test.each([
  ['<p class="a">One</p><P>Two<br/>three</P>', 'One\nTwo three'],
  ['<ul><li>A&nbsp;&amp;&nbsp;B</li></ul>', '<ul>A & B\n</ul>'],
  ['2 < 3 &gt; 1 &quot;x&#39;', '2 < 3 > 1 "x\''],
  ['<pre>kept</pre>', '<pre>kept</pre>'],
  [null, ''],
  [0, '0'],
])('the plain text of %j is %j', (value, text) => expect(plainTextOf(value)).toBe(text))

// An object is skipped, and "<p> </p>" is empty once trimmed.
test('the first that says anything counts', () => {
  expect(firstPlainText(null, { text: 'no' }, '<p> </p>', '<p>Yes</p>', 'later')).toBe('Yes')
  expect(firstPlainText('', undefined)).toBe('')
})

test.each([
  ['2 < 3 > 1\nfrom today', '2 < 3 > 1 from today'],
  ['A &amp; B', 'A &amp; B'],
  ['<p>A &amp; <b>B</b></p><script>alert(1)</script>C<br>D', 'A & B C D'],
])('%j on one line is %j', (text, line) => expect(lineOf(text)).toBe(line))
