const keyOfUrl = (url: string): string => {
  try {
    return new URL(url, 'http://here').searchParams.get('key')?.trim() ?? ''
  } catch {
    return ''
  }
}

/** The file name in a URL, for a video without a name. */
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

/** The name for a saved video. It always has an extension, because other apps need one to recognise the file. */
export function videoDownloadName(filename: string | undefined, url: string): string {
  const name = filename?.trim() || videoNameFromUrl(url)
  return /\.[a-z\d]{1,8}$/i.test(name) ? name : `${name}.mp4`
}
