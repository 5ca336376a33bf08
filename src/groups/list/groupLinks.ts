export const groupRoomHref = (groupId: string): string => `/group-chat?groupId=${encodeURIComponent(groupId)}`

/** The code in a pasted link, or what was typed. */
export function extractInviteCode(text: string): string {
  const typed = text.trim()
  const code = /[?&]code=([^&#]*)/.exec(typed)?.[1]
  if (code === undefined) return typed
  try {
    return decodeURIComponent(code).trim()
  } catch {
    return code
  }
}
