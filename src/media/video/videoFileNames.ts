const keyOfUrl = (url: string): string => {
  try {
    return new URL(url, 'http://here').searchParams.get('key')?.trim() ?? ''
  } catch {
    return ''
  }
}

/** The name that an address gives a video without one. */
export const videoNameFromUrl = (url: string): string =>
  (keyOfUrl(url) || url.replace(/[?#].*$/s, '')).split('/').pop() || 'video.mp4'

export function videoStoragePath(url: string, given = ''): string {
  const known = given.trim() || keyOfUrl(url)
  if (known || !/^https?:/i.test(url)) return known
  try {
    return decodeURIComponent(new URL(url).pathname).replace(/^\/+/, '')
  } catch {
    return ''
  }
}

/** Other apps go by the extension. */
export function videoDownloadName(filename: string | undefined, url: string): string {
  const name = filename?.trim() || videoNameFromUrl(url)
  return /\.[a-z\d]{1,8}$/i.test(name) ? name : `${name}.mp4`
}
