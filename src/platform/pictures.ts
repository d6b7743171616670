export type PictureSource = 'camera' | 'album'

/** Lets the user take or choose a picture; null after a cancel. */
export function choosePicture(source: PictureSource): Promise<File | null> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  if (source === 'camera') input.capture = 'user'
  // Some web views report the choice only if the field is part of the page.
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
 * The picture with at most this many pixels per side: what a phone's camera takes is far more than a small picture
 * needs. Rejects if the phone can't read it as a picture.
 */
export async function shrinkPicture(picture: Blob, side: number): Promise<Blob> {
  const image = await createImageBitmap(picture)
  const scale = Math.min(1, side / Math.max(image.width, image.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(image.width * scale))
  canvas.height = Math.max(1, Math.round(image.height * scale))
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  // A JPEG would turn transparent parts black.
  const type = picture.type === 'image/png' ? 'image/png' : 'image/jpeg'
  return readCanvas(canvas, type)
}

export async function readCanvas(canvas: HTMLCanvasElement, type = 'image/png'): Promise<Blob> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.85))
  if (!picture) throw new Error('the picture could not be written')
  return picture
}

/** A picture on screen. Rejects if it comes from a host that doesn't let the app read it. */
export async function readShownPicture(image: HTMLImageElement): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = image.naturalWidth
  canvas.height = image.naturalHeight
  canvas.getContext('2d')?.drawImage(image, 0, 0)
  return readCanvas(canvas)
}
