import type { Theme } from '@/platform/theme'
import { parseBlocks, type PlacedBlock } from './blocks'
import { renderBlock } from './markdown'

/**
 * New text at the end can still change the last two blocks: "1. a" followed by "2" becomes one list once the dot
 * arrives.
 */
const OPEN_BLOCKS = 2

/**
 * Renders a growing text block by block. What can't change any more is neither parsed nor rendered again, so that a
 * long answer costs no more than a short one.
 */
export function drawGrowing(theme: Theme): (text: string) => string[] {
  let known = ''
  let blocks: PlacedBlock[] = []
  let drawn: string[] = []

  return (given) => {
    const text = given.replaceAll('\r\n', '\n')
    const kept = text.startsWith(known) ? Math.max(0, blocks.length - OPEN_BLOCKS) : 0
    const later = parseBlocks(text, kept ? blocks[kept - 1]!.end : 0)
    blocks = [...blocks.slice(0, kept), ...later]
    drawn = [...drawn.slice(0, kept), ...later.map(({ block }) => renderBlock(block, theme))]
    known = text
    return drawn
  }
}
