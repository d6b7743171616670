/*
 * Turns the blocks of an answer into HTML strings that carry their own styles. Text is parsed into
 * blocks, each block is rendered on its own, and the results are joined. `drawGrowing` renders
 * single blocks too and keeps the results, so a block's HTML may depend on nothing but the block
 * and the theme. Headings, quotes, list items and paragraphs pass through the inline marks, while
 * the content of a code block is only escaped.
 */
import type { Theme } from '@/platform/theme'
import { parseBlocks, type Block } from './blocks'

type Styles = Record<
  'text' | 'heading' | 'code' | 'codeBlock' | 'blockquote' | 'hr' | 'link' | 'listMarker',
  string
>

/**
 * Each value ends with a semicolon, because the values are joined to other declarations without a
 * separator.
 */
const MARKDOWN_THEME_STYLES: Record<Theme, Styles> = {
  dark: {
    text: 'color:rgba(255,255,255,0.92);',
    heading: 'color:#ffffff;',
    code: 'background:rgba(255,255,255,0.1);color:#f3ce73;',
    codeBlock:
      'background:rgba(255,255,255,0.06);border:1px solid rgba(255,255,255,0.1);color:rgba(255,255,255,0.88);',
    blockquote:
      'border-left:3px solid rgba(228,178,77,0.5);background:rgba(255,255,255,0.04);color:rgba(255,255,255,0.78);',
    hr: 'border-color:rgba(255,255,255,0.12);',
    link: 'color:#f3ce73;',
    listMarker: 'color:#e4b24d;',
  },
  light: {
    text: 'color:rgba(16,24,40,0.88);',
    heading: 'color:#101828;',
    code: 'background:rgba(16,24,40,0.06);color:#b8831a;',
    codeBlock:
      'background:rgba(16,24,40,0.04);border:1px solid rgba(16,24,40,0.08);color:rgba(16,24,40,0.82);',
    blockquote:
      'border-left:3px solid rgba(184,131,26,0.5);background:rgba(16,24,40,0.03);color:rgba(16,24,40,0.72);',
    hr: 'border-color:rgba(16,24,40,0.1);',
    link: 'color:#b8831a;',
    listMarker: 'color:#b8831a;',
  },
}

/**
 * In pixels, by level: level 1 takes index 0 and gets 20, level 6 takes index 5 and gets 13.
 */
const HEADING_SIZES = [20, 18, 16, 15, 14, 13]
const BASE = 'font-size:14px;line-height:1.7;'

/** An answer as HTML with its styles included. */
export function renderMarkdown(text: string | undefined, theme: Theme = 'dark'): string {
  // `drawGrowing` replaces line ends in the same way before it parses. Both have to, or the same
  // answer could fall into different blocks.
  const blocks = parseBlocks((text ?? '').replaceAll('\r\n', '\n'))
  return blocks.map(({ block }) => renderBlock(block, theme)).join('')
}

export function renderBlock(block: Block, theme: Theme): string {
  const styles = MARKDOWN_THEME_STYLES[theme] ?? MARKDOWN_THEME_STYLES.dark
  const inline = (text: string) => renderMarkdownInline(text, styles)
  const base = BASE + styles.text
  // The mark keeps its width. `min-width:0` lets the item become narrower than its longest word,
  // which a flex child otherwise refuses.
  const row = (markerStyle: string, marker: string, item: string) =>
    element(
      'div',
      'display:flex;margin:3px 0;',
      element('span', `margin-right:8px;flex-shrink:0;${markerStyle}${styles.listMarker}`, marker) +
        element('span', 'flex:1;min-width:0;', inline(item)),
    )

  switch (block.type) {
    case 'heading': {
      const size = `font-size:${HEADING_SIZES[block.level - 1]}px;`
      const look = `margin:12px 0 6px;font-weight:700;line-height:1.4;${size}${styles.heading}`
      return element(`h${block.level}`, look, inline(block.content))
    }
    case 'code': {
      const look =
        'margin:8px 0;padding:12px 14px;border-radius:8px;font-size:13px;line-height:1.6;overflow-x:auto;white-space:pre-wrap;word-break:break-all;'
      const lang = block.lang && element('div', 'font-size:11px;margin-bottom:6px;opacity:0.5;', block.lang)
      // No inline marks here: `*x*` in code stays as typed, and `pre-wrap` shows its line breaks.
      return element('div', look + styles.codeBlock, lang + escapeHtml(block.content))
    }
    case 'blockquote': {
      const look = 'margin:8px 0;padding:8px 14px;border-radius:4px;'
      return element('div', look + styles.blockquote + base, inline(block.content))
    }
    case 'ul':
      return element('div', `margin:6px 0;${base}`, block.items.map((item) => row('', '•', item)).join(''))
    case 'ol': {
      // The numbers come from the block, not from the position, so a list that begins with "7."
      // shows 7.
      const rows = block.items.map((item, i) => row('min-width:16px;', `${block.itemNumbers[i]}.`, item))
      return element('div', `margin:6px 0;${base}`, rows.join(''))
    }
    case 'hr':
      // The order counts: `border-top` would undo a colour set before it, and `border:none` would
      // undo the line.
      return element('div', `margin:12px 0;border:none;border-top:1px solid;${styles.hr}`, '')
    case 'paragraph':
      // Breaks are added last, since escaping would turn an earlier `<br/>` into text. Until then
      // the line breaks also keep emphasis from running over two lines, as `.` doesn't match them.
      return element('div', `margin:6px 0;${base}`, inline(block.content).replaceAll('\n', '<br/>'))
  }
}

const element = (name: string, style: string, content: string) =>
  `<${name} style="${style}">${content}</${name}>`

/**
 * Works on escaped text, so the quotes around a title are `&quot;` here. The title is matched up
 * to its closing quote and then dropped.
 */
const IMAGE = /!\[([^\]]*)\]\(([^)\s]+)(?:\s+&quot;(?:(?!&quot;)[^])*&quot;)?\)/g
const IMAGE_STYLE = 'display:block;max-width:100%;height:auto;margin:8px auto;border-radius:10px;'

/** The marks within a block's text. Each step works on the escaped text that the previous one has written. */
export function renderMarkdownInline(text: string, styles: Styles): string {
  // Pictures are put aside first: an underscore in an address isn't emphasis.
  const images: string[] = []
  // Escaping comes first, or it would destroy the tags added below. Longer marks go before shorter
  // ones: the single star would read "***a***" as an emphasised star, an "a" and another
  // emphasised star. Pictures go before links, whose pattern also fits the part after the "!".
  return escapeHtml(text)
    .replace(IMAGE, (_, alt: string, address: string) => {
      images.push(`<img src="${address}" alt="${alt}" style="${IMAGE_STYLE}" />`)
      // The first picture leaves a 0 between two private-use characters. The last step puts the
      // picture back by that index, and leaves a mark without a picture as it is.
      return `\uE000${images.length - 1}\uE001`
    })
    .replace(/\*\*\*(.+?)\*\*\*/g, '<strong><em>$1</em></strong>')
    .replace(/___(.+?)___/g, '<strong><em>$1</em></strong>')
    .replace(/\*\*(.+?)\*\*/g, '<strong>$1</strong>')
    .replace(/__(.+?)__/g, '<strong>$1</strong>')
    .replace(/\*(.+?)\*/g, '<em>$1</em>')
    .replace(/(?<![A-Za-z0-9])_(.+?)_(?![A-Za-z0-9])/g, '<em>$1</em>')
    .replace(
      /`([^`]+)`/g,
      `<code style="padding:2px 6px;border-radius:4px;font-size:0.9em;${styles.code}">$1</code>`,
    )
    .replace(/\[([^\]]+)\]\([^)]+\)/g, `<a style="text-decoration:underline;${styles.link}">$1</a>`)
    .replace(/\uE000(\d+)\uE001/g, (mark, index: string) => images[Number(index)] ?? mark)
}

/**
 * The ampersand goes first, or "<" would end up as "&amp;lt;".
 */
export const escapeHtml = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;')
