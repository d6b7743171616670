import { getShell } from './shell'

/**
 * Puts a picture into the phone's album; a browser keeps it among its downloads. Resolves with the place. Rejects when
 * the picture can't be fetched, and with what the phone says when it lets the app not into the album.
 */
export async function saveImage(address: string, name: string): Promise<'album' | 'downloads'> {
  const reply = await fetch(address)
  if (!reply.ok) throw new Error(`no picture: ${reply.status}`)
  const picture = await reply.blob()
  if (!picture.type.startsWith('image/')) throw new Error(`no picture: ${picture.type}`)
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
  // The browser reads it after the tap.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return 'downloads'
}
