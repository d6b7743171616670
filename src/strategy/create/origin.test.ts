/*
 * Checks how the address of the create page becomes the id, template flag, name, draft and subject
 * of a new strategy.
 */
import { expect, test } from 'vitest'
import { readOrigin } from './origin'

// An explicit `template_source` outweighs the mere presence of `template_id`: with 'strategy', id
// 7 isn't a template.
test.each([
  [
    { id: '5', template_id: '7' },
    { id: '7', isTemplate: true, subject: 'template-7' },
  ],
  [
    { id: '5', template_id: '7', template_source: 'strategy' },
    { id: '7', isTemplate: false },
  ],
  [
    { id: '5', draft: 'x' },
    { id: '5', subject: 'strategy-5' },
  ],
  [
    { draft: 'x', name: ' A ' },
    { id: '', name: 'A', subject: 'draft-x' },
  ],
  [{}, { subject: 'new' }],
])('a new strategy of the address %j comes from %j', (query, origin) => {
  expect(readOrigin(query)).toMatchObject(origin)
})
