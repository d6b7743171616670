/*
 * Stops a Vite build as soon as its config is resolved if the operator's JSON leaves a field of
 * the agreement without a value. All gaps are gathered first, so that one error names them all.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import { fillOperatorFields } from '../src/account/agreementFields.ts'

/** Nobody can agree to a text with blanks: a build for users stops if the operator hasn't filled them in. */
export function agreementPlugin(): Plugin {
  return {
    name: 'torvane-agreement',
    apply: 'build',
    configResolved({ root, env }) {
      if (env.TORVANE_FOR_DEVELOPERS) return
      const missing = findMissingFields(root, env.TORVANE_AGREEMENT_FIELDS)
      if (!missing.length) return
      throw new Error(`For the user agreement, TORVANE_AGREEMENT_FIELDS lacks:\n${missing.join('\n')}`)
    },
  }
}

function findMissingFields(root: string, setting = '{}'): string[] {
  const given = readRecord(setting)
  // A set, so that a field that several texts share is reported once.
  const missing = new Set<string>()
  const agreements = JSON.parse(readFileSync(join(root, 'src/locale/texts/agreement.json'), 'utf8'))
  for (const { text } of Object.values(agreements) as { text: string }[]) {
    fillOperatorFields(text, (field) => {
      // Null and mere spaces count as missing, like a field that isn't there.
      const value = String(given[field] ?? '').trim()
      if (!value) missing.add(JSON.stringify(field))
      return value
    })
  }
  return [...missing]
}

function readRecord(setting: string): Record<string, unknown> {
  try {
    // `Object` turns a JSON null into an empty object, so that looking up a field doesn't throw.
    return Object(JSON.parse(setting))
  } catch {
    throw new Error('TORVANE_AGREEMENT_FIELDS is not JSON')
  }
}
