export type PictureSource = 'camera' | 'album'

/** Lets the user take a picture or choose one; null when he would rather not. */
export function choosePicture(source: PictureSource): Promise<File | null> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  if (source === 'camera') input.capture = 'user'
  // Some web views only tell what was chosen in a field that is part of the page.
  input.hidden = true
  document.body.append(input)
  return new Promise((resolve) => {
    const end = () => {
      input.remove()
      resolve(input.files?.[0] ?? null)
    }
    input.addEventListener('change', end)
    input.addEventListener('cancel', end)
    input.click()
  })
}

/**
 * The picture with at most so many pixels a side: what a phone's camera takes is far more than a small picture
 * needs. Rejects what the phone can't read as a picture.
 */
export async function shrinkPicture(picture: Blob, side: number): Promise<Blob> {
  const image = await createImageBitmap(picture)
  const scale = Math.min(1, side / Math.max(image.width, image.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(image.width * scale))
  canvas.height = Math.max(1, Math.round(image.height * scale))
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  // A JPEG would turn what is transparent black.
  const type = picture.type === 'image/png' ? 'image/png' : 'image/jpeg'
  const small = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.85))
  if (!small) throw new Error('the picture could not be written')
  return small
}
