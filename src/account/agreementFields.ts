/**
 * The user agreement marks in 【…】 or […] what only the operator knows, such as his name. The build hands it over. What
 * it leaves out stays marked.
 */
export const fillOperatorFields = (text: string, valueOf: (field: string) => string) =>
  text.replace(/【(.+?)】|\[(.+?)\]/g, (marked, chinese?: string, english?: string) => {
    return valueOf(chinese ?? english ?? '') || marked
  })
