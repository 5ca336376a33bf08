import { getAppOrigin } from '@/core/platform/getAppOrigin'

/** The token of a course in the public space, as a link for others. */
export const shareLink = (token: string): string => `${getAppOrigin()}/workout/share?token=${token}`

/** The token of a pasted text: the whole link, a part of it, or the bare token. */
export function extractShareToken(pasted: string): string {
  const text = pasted.trim()
  const inQuery = /[?&]token=([^&\s]+)/.exec(text)?.[1]
  if (inQuery === undefined) return text.replace(/^\/?workout\/share\??/, '').replace(/^token=/, '')
  try {
    return decodeURIComponent(inQuery)
  } catch {
    return inQuery
  }
}
