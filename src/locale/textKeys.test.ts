import ts from 'typescript'
import { expect, test } from 'vitest'
import { compileTemplate, parse } from 'vue/compiler-sfc'
import { readTexts } from '../../scripts/texts.ts'

/** Everything that takes a text to show: functions, fields of records, properties of components. */
const CALLS = /^(_ctx\.)?(\$tr|toast|showLoading|withLoading)$/
const FIELDS = /^(title|label|hint|placeholder|content)$|(Text|Title|Label)$/
const PROPERTIES = /^(title|label|hint|placeholder|text|more|question|answer)$|-(text|title|label)$/
/** Most keys end like this, so it is recognised anywhere. */
const KEY_SHAPE = /^\w+_text\d+$/
/** Names, and the pages for developers, read the same in every language. So does anything without a small letter. */
const PLAIN = new Set(['Bitget', 'Charts', 'Shell', 'Building blocks', 'Strategies', 'Pine'])

const texts = readTexts('en')
const isMissing = (text: string) =>
  !Object.hasOwn(texts, text) && !PLAIN.has(text) && /\p{Ll}|\p{Script=Han}/u.test(text)

/** The literals of a source that show as they are written, although the catalogue doesn't know them. */
function findUnknownTexts(file: string, source: string): string[] {
  const unknown = new Set<string>()
  const check = (node: ts.Node): void => {
    if (ts.isStringLiteralLike(node)) {
      if (isMissing(node.text)) unknown.add(node.text)
    } else if (ts.isConditionalExpression(node)) {
      check(node.whenTrue)
      check(node.whenFalse)
    } else if (ts.isBinaryExpression(node) && /^(\|\||&&|\?\?)$/.test(node.operatorToken.getText())) {
      check(node.left)
      check(node.right)
    } else if (ts.isParenthesizedExpression(node)) check(node.expression)
  }
  const search = (code: string, names: RegExp) => {
    const visit = (node: ts.Node): void => {
      if (ts.isStringLiteralLike(node) && KEY_SHAPE.test(node.text)) check(node)
      if (ts.isCallExpression(node) && CALLS.test(node.expression.getText()))
        node.arguments.slice(0, 1).forEach(check)
      if (ts.isPropertyAssignment(node) && names.test(node.name.getText().replaceAll('"', '')))
        check(node.initializer)
      ts.forEachChild(node, visit)
    }
    visit(ts.createSourceFile('', code, ts.ScriptTarget.Latest, true))
  }
  if (file.endsWith('.vue')) {
    const { scriptSetup, template } = parse(source).descriptor
    search(scriptSetup?.content ?? '', FIELDS)
    search(render(template?.content ?? ''), PROPERTIES)
  } else search(source, FIELDS)
  return [...unknown]
}

/** Compiles a template to its function, in which properties are fields of records. */
function render(source: string): string {
  const compilerOptions = { expressionPlugins: ['typescript' as const] }
  const { code, errors } = compileTemplate({ id: 'template', filename: '', source, compilerOptions })
  expect(errors).toEqual([])
  return code
}

test.each([
  ['Page.vue', `<template><HCell title="common.delet" /></template>`],
  ['Page.vue', `<template><PagedList empty-text="common.delet" /></template>`],
  [
    'Page.vue',
    `<template><p :class="{ on }">{{ $tr(on ? 'common.delete' : 'common.delet') }}</p></template>`,
  ],
  ['page.ts', `toast('common.delet')`],
  ['page.ts', `void confirm({ title: id ? 'common.delet' : name, content: 'common.done' })`],
])('a misspelt key is found in %s: %s', (file, source) =>
  expect(findUnknownTexts(file, source)).toEqual(['common.delet']),
)

test('every text that the app shows is in the catalogue', () => {
  const files = import.meta.glob<string>(
    ['../**/*.{ts,vue}', '!../**/*.test.ts', '!../**/*Fixture.ts', '!../pages/dev/**'],
    {
      query: '?raw',
      import: 'default',
      eager: true,
    },
  )
  const unknown = Object.entries(files).flatMap(([file, source]) =>
    findUnknownTexts(file, source).map((text) => `${file}: ${text}`),
  )
  expect(unknown).toEqual([])
}, 30_000)
