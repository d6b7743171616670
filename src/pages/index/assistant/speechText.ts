/** The words of an answer, for a voice. */
export const toSpeechText = (text: string) =>
  text
    .replace(/[#*_~`>|\\-]/g, '')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\n{2,}/g, '\n')
    .trim()
