import { fileExtension } from './fileKinds'

// oxlint-disable-next-line no-control-regex -- file names must not contain control characters
const FORBIDDEN = /[\\/:*?"<>|\u0000-\u001F]/g

/** Turns a name from a message into a valid file name without folders. */
export function sanitizeFileName(name: string): string {
  const clean = name.replace(FORBIDDEN, '_').replace(/^[.\s]+|[.\s]+$/g, '')
  if (clean) return clean
  const extension = fileExtension(name)
  return `file_${Date.now()}${/^[a-z0-9]{1,8}$/.test(extension) ? `.${extension}` : ''}`
}

/** Android's installer fails if the path contains anything but Latin letters, digits and a few signs. */
export function safeApkCacheName(name: string): string {
  const extension = fileExtension(name)
  const stem = extension ? name.slice(0, -extension.length - 1) : name
  return /^[\w\-()%.]+$/.test(stem) ? name : `file_${Date.now()}${extension && `.${extension}`}`
}

/** Some Android apps refuse a URI whose file name isn't fully percent-encoded. */
export function encodeUriLastSegment(uri: string): string {
  const cut = uri.lastIndexOf('/') + 1
  if (!cut) return uri
  const name = uri.slice(cut)
  return (
    uri.slice(0, cut) +
    encodeURIComponent(decoded(name)).replace(
      /[!'()*~]/g,
      (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
    )
  )
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
