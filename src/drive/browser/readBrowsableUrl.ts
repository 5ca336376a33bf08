/** Accepts only https pages of other hosts. A page of the app's own origin could remove the iframe's sandbox. */
export function readBrowsableUrl(text: string | null): URL | undefined {
  if (!text || !URL.canParse(text)) return undefined
  const url = new URL(text)
  return url.protocol === 'https:' && url.host !== window.location.host ? url : undefined
}
