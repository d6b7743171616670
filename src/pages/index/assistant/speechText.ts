/** The words of an answer, without anything that a voice shouldn't read. */
export const toSpeechText = (text: string) =>
  text
    .replace(/[#*_~`>|\\-]/g, '')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\n{2,}/g, '\n')
    .trim()
