import { getShell } from './shell'

/**
 * Saves a picture to the phone's album; a browser puts it into its downloads. Resolves with the place. Rejects with the
 * phone's own words if the app may not use the album.
 */
export async function savePicture(picture: Blob, name: string): Promise<'album' | 'downloads'> {
  const fileName = `${name}.${picture.type.replace(/^image\/|\+.*/g, '').replace('jpeg', 'jpg')}`
  const shell = getShell()
  if (shell?.saveToAlbum) {
    await shell.saveToAlbum(picture, fileName)
    return 'album'
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(picture)
  link.download = fileName
  link.click()
  // The browser reads it only after the tap.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return 'downloads'
}

/** A text that is served next to the app; null if there is only the app's page at its address. */
export async function readOwnText(path: string): Promise<string | null> {
  const reply = await fetch(path)
  return reply.ok && !reply.headers.get('content-type')?.includes('html') ? reply.text() : null
}
