import { getAppOrigin } from '@/core/platform/getAppOrigin'

export const shareLink = (token: string): string => `${getAppOrigin()}/workout/share?token=${token}`

/** Extracts the token from a pasted text, which may be the whole link, a part of it, or only the token. */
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
