import { appLogger } from '../../log/appLogger'

const XMP_NAMESPACE = 'http://ns.adobe.com/xap/1.0/'
const XMP_SEARCH_BYTES = 100 * 1024
const XMP_MAX_BYTES = 64 * 1024
/**
 * The metadata contains the length of each part of the file. A part up to this size isn't the video but, for example, a
 * thumbnail.
 */
const MIN_VIDEO_ITEM_BYTES = 100_000
const LENGTH_NAMES = ['MicroVideoOffset', 'MotionPhotoVideoOffset', 'VideoSize', 'VideoLength']
const MIN_APPENDED_BYTES = 1000

/** A motion photo is a picture with a short MP4 video at the end of the same file. Returns the video, or null. */
export async function extractMotionPhotoVideo(file: File): Promise<File | null> {
  const about = { fileName: file.name, fileSize: file.size }
  try {
    const bytes = new Uint8Array(await file.arrayBuffer())
    const declared = findDeclaredVideo(bytes)
    if (declared > 0) {
      appLogger.info('[extractMotionPhotoVideo] motion-photo解析成功', { ...about, videoSize: file.size - declared })
      return cutVideo(file, declared)
    }
    appLogger.debug('[extractMotionPhotoVideo] motion-photo未检测到视频', about)

    const jpegEnd = findJpegEnd(bytes)
    const remainingAfterJpeg = jpegEnd < 0 ? 0 : bytes.length - jpegEnd
    const box = remainingAfterJpeg > MIN_APPENDED_BYTES ? findVideoBox(bytes, jpegEnd) : -1
    if (box > 0) {
      appLogger.info('[extractMotionPhotoVideo] 二进制检测成功', {
        fileName: file.name,
        videoSize: file.size - box,
      })
      return cutVideo(file, box)
    }
    const search = { ...about, jpegEnd, remainingAfterJpeg }
    appLogger.info('[extractMotionPhotoVideo] 二进制检测也未找到视频', search)
  } catch (error) {
    appLogger.warn('[extractMotionPhotoVideo] 二进制检测失败', { fileName: file.name, error: String(error) })
  }
  return null
}

const cutVideo = (file: File, start: number): File =>
  new File([file.slice(start)], `${file.name.replace(/\.[^.]*$/, '')}.mp4`, { type: 'video/mp4' })

/** The position of the video according to the picture's metadata, or -1. */
function findDeclaredVideo(bytes: Uint8Array): number {
  const start = bytes.length - declaredVideoLength(bytes)
  // The declared length may belong to another attachment, such as the gain map of an HDR photo. So this checks that an
  // MP4 begins at the position.
  return start > 0 && indexOfText(bytes.subarray(start + 4, start + 8), 'ftyp') === 0 ? start : -1
}

function declaredVideoLength(bytes: Uint8Array): number {
  const start = indexOfText(bytes.subarray(0, XMP_SEARCH_BYTES), XMP_NAMESPACE)
  if (start < 0) return 0
  const xmp = new TextDecoder().decode(bytes.subarray(start, start + XMP_MAX_BYTES))
  const items = [...xmp.matchAll(/Item:Length\s*=\s*"(\d+)"/g)].map((match) => Number(match[1]))
  const longest = Math.max(0, ...items)
  if (longest > MIN_VIDEO_ITEM_BYTES) return longest
  const lengths = LENGTH_NAMES.map((name) => new RegExp(`${name}="?(\\d+)[\\s">]`).exec(xmp)?.[1])
  return Number(lengths.find(Boolean) ?? 0)
}

/** The position after the first end marker, or -1. */
function findJpegEnd(bytes: Uint8Array): number {
  for (let at = bytes.indexOf(0xff); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    if (bytes[at + 1] === 0xd9) return at + 2
  }
  return -1
}

/**
 * The position at which an MP4 begins, or -1. An MP4 begins with a size of four bytes and the letters "ftyp". A photo
 * may contain these letters by chance, but then the bytes before them are no plausible size.
 */
function findVideoBox(bytes: Uint8Array, from: number): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset)
  for (let at = indexOfText(bytes, 'ftyp', from + 4); at >= 0; at = indexOfText(bytes, 'ftyp', at + 1)) {
    const size = view.getUint32(at - 4)
    if (size >= 16 && size <= 1024) return at - 4
  }
  return -1
}

/** The first position of an ASCII text in the bytes, or -1. */
function indexOfText(bytes: Uint8Array, text: string, from = 0): number {
  const codes = new TextEncoder().encode(text)
  for (let at = bytes.indexOf(codes[0]!, from); at >= 0; at = bytes.indexOf(codes[0]!, at + 1)) {
    if (codes.every((code, index) => bytes[at + index] === code)) return at
  }
  return -1
}
