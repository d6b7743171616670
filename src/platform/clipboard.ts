/** Puts a text on the phone's clipboard; resolves with whether it lies there. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copySelected(text)
  }
}

/** The only way where the app is served without encryption, and in older web views. */
function copySelected(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  // No keyboard comes up for it.
  field.readOnly = true
  field.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(field)
  field.select()
  try {
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
  }
}
