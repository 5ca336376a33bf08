const EXTENSIONS: Record<string, string> = {
  'image/webp': 'webp',
  'image/jpeg': 'jpg',
  'image/jpg': 'jpg',
  'image/png': 'png',
}

export const imageExtensionForMime = (mimeType: string): string => EXTENSIONS[mimeType.toLowerCase()] ?? 'jpg'

/** Creates a file with the name of the original one and the extension of its new format. */
export function toCompressedImageFile(name: string, blob: Blob, mimeType?: string): File {
  const type = mimeType || blob.type || 'image/jpeg'
  const stem = name.replace(/\.[^.]*$/, '') || 'image'
  return new File([blob], `${stem}.${imageExtensionForMime(type)}`, { type })
}
