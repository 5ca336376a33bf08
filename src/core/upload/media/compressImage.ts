import { appLogger } from '../../log/appLogger'

export interface ImageCompressionOptions {
  maxWidth: number
  maxHeight: number
  /** The quality of the first try, from 0 to 1. */
  quality: number
  maxSizeMB: number
  format: string
}

export interface CompressedImage {
  blob: Blob
  width: number
  height: number
  mimeType: string
}

const DEFAULTS: ImageCompressionOptions = {
  maxWidth: 3840,
  maxHeight: 3840,
  quality: 0.9,
  maxSizeMB: 5,
  format: 'webp',
}
const MIN_QUALITY = 0.4
const QUALITY_STEP = 0.1
const MAX_SIZE_STEPS = 5
const SIZE_STEP = 0.8
const MIN_SHORT_SIDE = 640

interface Size {
  width: number
  height: number
}

/** Encodes the picture with this size and type. The type of the blob shows which format the browser has really used. */
export type EncodeImage = (size: Size, type: string, quality: number) => Promise<Blob>

export async function compressImage(file: Blob, options?: Partial<ImageCompressionOptions>): Promise<CompressedImage> {
  const image = await decodeImage(file)
  const size = { width: image.naturalWidth, height: image.naturalHeight }
  return fitImage(size, canvasEncoder(image), { ...DEFAULTS, ...options })
}

/** The longest side that WebP allows. */
const MAX_SIDE = 16_383

/** The browser can't decode the picture: it is HEIC, TIFF or broken. */
export class UnknownPicture extends Error {
  override name = 'UnknownPicture'
}

/**
 * Reduces first the quality and then the dimensions until the file is small enough. The short side stays long enough to
 * be readable on a phone.
 */
export async function fitImage(
  original: Size,
  encode: EncodeImage,
  options: ImageCompressionOptions = DEFAULTS,
): Promise<CompressedImage> {
  const { maxWidth, maxHeight, maxSizeMB } = options
  const limit = maxSizeMB * 1024 * 1024
  let type = `image/${options.format}`
  let { quality } = options
  const fitting = Math.min(maxWidth / original.width, maxHeight / original.height)
  // A long screenshot keeps a readable width.
  const readable = MIN_SHORT_SIDE / Math.min(original.width, original.height)
  const longest = MAX_SIDE / Math.max(original.width, original.height)
  let size = scale(original, Math.min(1, Math.max(fitting, readable), longest))

  let blob = await encode(size, type, quality)
  if (blob.type && blob.type !== type) {
    const details = { requested: type, actual: blob.type, size: blob.size }
    appLogger.debug('[compressImage] 平台不支持该编码，回退 JPEG', details)
    type = 'image/jpeg'
    blob = await encode(size, type, quality)
  }
  while (blob.size > limit && quality > MIN_QUALITY) {
    // Rounded, because subtracting 0.1 five times from 0.9 gives slightly more than 0.4 in JavaScript. Otherwise the
    // picture would be encoded twice with the lowest quality.
    quality = Math.max(MIN_QUALITY, Math.round((quality - QUALITY_STEP) * 100) / 100)
    blob = await encode(size, type, quality)
  }
  for (let step = 0; step < MAX_SIZE_STEPS && blob.size > limit; step++) {
    const shortSide = Math.min(size.width, size.height)
    if (shortSide <= MIN_SHORT_SIDE) break
    size = scale(size, Math.max(SIZE_STEP, MIN_SHORT_SIDE / shortSide))
    blob = await encode(size, type, options.quality)
  }
  if (blob.size > limit) throw new Error(`图片压缩后仍超过 ${maxSizeMB}MB，请选择更小的图片`)
  return { blob, ...size, mimeType: blob.type || type }
}

const scale = ({ width, height }: Size, factor: number): Size => ({
  width: Math.max(1, Math.round(width * factor)),
  height: Math.max(1, Math.round(height * factor)),
})

export async function decodeImage(file: Blob): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(file)
  const image = new Image()
  try {
    await new Promise<void>((resolve, reject) => {
      image.onload = () => resolve()
      image.onerror = () => reject(new UnknownPicture('图片加载失败'))
      image.src = url
    })
    return image
  } finally {
    URL.revokeObjectURL(url)
  }
}

function canvasEncoder(image: HTMLImageElement): EncodeImage {
  const canvas = document.createElement('canvas')
  return async ({ width, height }, type, quality) => {
    canvas.width = width
    canvas.height = height
    const context = canvas.getContext('2d')
    if (!context) throw new Error('Canvas 上下文不可用')
    if (type === 'image/jpeg') {
      // JPEG has no transparency: transparent areas would become black.
      context.fillStyle = 'white'
      context.fillRect(0, 0, width, height)
    }
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, width, height)
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality))
    if (!blob) throw new Error('Canvas to Blob failed')
    return blob
  }
}
