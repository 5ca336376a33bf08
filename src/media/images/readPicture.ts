import { getStoredToken } from '@/core/http/httpCore'
import { API_BASE_URL } from '@/core/platform/apiHost'

/** A picture's bytes by way of the server: most hosts let a page show them, not read them. */
async function fetchImageViaProxy(url: string): Promise<Blob> {
  const token = getStoredToken()
  const answer = await fetch(`${API_BASE_URL}/upload/proxy-image?url=${encodeURIComponent(url)}`, {
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  })
  if (!answer.ok) throw new Error('Proxy fetch failed')
  return answer.blob()
}

/** Decrypted here, or only just chosen: no server knows it. */
export const isOnlyHere = (url: string): boolean => /^(blob|data):/i.test(url)

/** The same for any picture on the screen. */
export const readPicture = async (url: string): Promise<Blob> =>
  isOnlyHere(url) ? (await fetch(url)).blob() : fetchImageViaProxy(url)

export async function drawPicture(picture: Blob): Promise<HTMLCanvasElement> {
  const url = URL.createObjectURL(picture)
  const image = new Image()
  try {
    await new Promise((resolve, reject) => {
      image.onload = resolve
      image.onerror = () => reject(new Error('Image decode failed'))
      image.src = url
    })
  } finally {
    URL.revokeObjectURL(url)
  }
  const canvas = document.createElement('canvas')
  canvas.width = image.naturalWidth
  canvas.height = image.naturalHeight
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas context failed')
  context.drawImage(image, 0, 0)
  return canvas
}

export const encodeCanvas = (canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> =>
  new Promise((resolve, reject) =>
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('Image encode failed'))), type, quality),
  )
