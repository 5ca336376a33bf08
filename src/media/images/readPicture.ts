import { getStoredToken } from '@/core/http/httpCore'
import { API_BASE_URL } from '@/core/platform/apiHost'

/** Fetches a picture's data through the app's server, because most hosts don't allow other pages to read it (CORS). */
async function fetchImageViaProxy(url: string): Promise<Blob> {
  const token = getStoredToken()
  const answer = await fetch(`${API_BASE_URL}/upload/proxy-image?url=${encodeURIComponent(url)}`, {
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  })
  if (!answer.ok) throw new Error('Proxy fetch failed')
  return answer.blob()
}

/** Whether a picture exists only in this page, such as a decrypted or newly chosen one: the server can't fetch it. */
export const isLocalUrl = (url: string): boolean => /^(blob|data):/i.test(url)

/** The bytes of any picture on the screen. */
export const readPicture = async (url: string): Promise<Blob> =>
  isLocalUrl(url) ? (await fetch(url)).blob() : fetchImageViaProxy(url)

/** Draws a picture on a canvas, reduced so that no side is longer than `longestSide`. */
export async function drawPicture(picture: Blob, longestSide = Infinity): Promise<HTMLCanvasElement> {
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
  const { naturalWidth: width, naturalHeight: height } = image
  const scale = Math.min(1, longestSide / Math.max(width, height))
  canvas.width = Math.max(1, Math.round(width * scale))
  canvas.height = Math.max(1, Math.round(height * scale))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas context failed')
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas
}

export const encodeCanvas = (canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> =>
  new Promise((resolve, reject) =>
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('Image encode failed'))), type, quality),
  )
