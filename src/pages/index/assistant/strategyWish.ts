/**
 * Whether a user wants a new strategy, not only words: "Generate a steady ETH strategy for me". Questions about
 * strategies, and texts that mention how one is made, are none.
 */
export const wantsStrategy = (text: string): boolean =>
  sentencesOf(text.replace(QUOTED, '')).some(
    (sentence) =>
      isEnglishWish(sentence) || isChineseWish(sentence) || sentence.split('，').some(hasWishWords),
  )

/** An answer that the question is about may have wishes of its own. */
const QUOTED = /「[^」]*」|"[^"]*"/g

/** Each with its mark at the end. The point in "1.5%" ends none. */
const sentencesOf = (text: string) => text.match(/(?:[^.;!?。；！？\n]|\.(?=\S))+[?？]?/g) ?? []

/** A wish begins its part of the sentence, and may be put as a question to the assistant. */
const ENGLISH = new RegExp(
  [
    /(?:^|,)\s*/,
    /(?:(?:hi|hello|hey|okay|ok|now|then|so|and|also|please|(?:can|could|would|will) you|help me(?: to)?|let['’]s),?\s+)*/,
    /(?:i(?: want| need|['’]d like| would like)(?: you)? to\s+)?/,
    /(?:generate|create|make|write|build|design|draft|develop|prepare|set up)\s+(?:for\s+)?(?:me\s+)?/,
    /(.*?)\bstrateg(?:y|ies)\b(?! (?:analysis|comparison|guide|overview|report|review|summary))/,
  ]
    .map(({ source }) => source)
    .join(''),
  'i',
)
/** What is made is something else: "a copy of my strategy". */
const OTHER_OBJECT = /\b(?:about|by|for|from|how|in|my|of|on|or|that|the|this|to|why|with|your)\b/i

function isEnglishWish(sentence: string): boolean {
  const object = ENGLISH.exec(sentence)?.[1]
  return object !== undefined && !OTHER_OBJECT.test(object)
}

const MAKE = '(?:生成|创建|新建|设计|制定|定制|搭建|[写做来]一?[个套份条])(?![的了过或])'
const TO_ASSISTANT = new RegExp(
  `(?:[帮给为替]我|请|麻烦|[你您](?:能|可以)|能不能|能否|可否)[^，]{0,6}?${MAKE}`,
)
const PLAIN = new RegExp(`(?:^|，)\\s*(?:我(?:想要?|要|需要))?(?:自动)?${MAKE}[^，]*策略`)
const OTHER_TEXT = /策略(?:的|失败|[时前后])|分析|报告|对比|说明|介绍|总结|复盘/

/** These words ask for a strategy wherever they stand, unless their part of the sentence asks about it. */
const WISH_WORDS = /(?:帮我生成|生成策略|帮我创建策略|自动生成|生成一个策略)(?![的了过或])(.*)/
const ASKS_ABOUT_IT = /(?<!不)怎么|如何|怎样|为什么|为何|多久|多少|什么|哪(?!怕)/
const OTHER_RESULT = /^(?:失败|[时前后])|分析|报告|对比|说明|介绍|总结|复盘/
/** "自动生成一个策略吗？" asks for one, "生成策略安全吗？" doesn't. */
const POLITE_END = /^(?:.*策略)?(?:给我)?(?:好|行|可以)?[吗呢]?[?？]?$/

function hasWishWords(part: string): boolean {
  const rest = WISH_WORDS.exec(part)?.[1]?.trim()
  if (rest === undefined || ASKS_ABOUT_IT.test(part) || OTHER_RESULT.test(rest)) return false
  return !/[?？吗呢]/.test(rest) || POLITE_END.test(rest)
}

function isChineseWish(sentence: string): boolean {
  if (/怎么|如何|怎样|为什么|为何/.test(sentence) || OTHER_TEXT.test(sentence)) return false
  if (TO_ASSISTANT.test(sentence)) return /策略|帮我生成/.test(sentence)
  return PLAIN.test(sentence) && !/[?？吗呢]|多久|多少|什么|哪/.test(sentence)
}
