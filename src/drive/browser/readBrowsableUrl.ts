/** Pages of the web alone. One of the app's own could take off the frame's sandbox. */
export function readBrowsableUrl(text: string | null): URL | undefined {
  if (!text || !URL.canParse(text)) return undefined
  const url = new URL(text)
  return url.protocol === 'https:' && url.host !== window.location.host ? url : undefined
}
