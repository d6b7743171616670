const letters = new Intl.Segmenter()

/** The beginning of a text, at most this long. It has at least one letter and never cuts an emoji in two. */
export function cutText(text: string, length: number): string {
  if (text.length <= length) return text
  let end = 0
  // An emoji of a whole family is some 25 units long.
  for (const { index, segment } of letters.segment(text.slice(0, length + 40))) {
    if (index > 0 && index + segment.length > length) break
    end = index + segment.length
  }
  return text.slice(0, end)
}

/** The same, with a sign that there was more. */
export const shorten = (text: string, length: number) =>
  text.length > length ? `${cutText(text, length)}...` : text
