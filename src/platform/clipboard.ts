import { toast } from './dialogs'

/** Puts a text on the phone's clipboard and says so; resolves with whether it lies there. */
export async function copyText(text: string): Promise<boolean> {
  const isCopied = (await write(text)) || copySelected(text)
  if (isCopied) toast('mine_index_pages_copied')
  return isCopied
}

async function write(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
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
