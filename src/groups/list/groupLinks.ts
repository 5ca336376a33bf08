export const groupRoomHref = (groupId: string): string => `/group-chat?groupId=${encodeURIComponent(groupId)}`

/** Returns the code of a pasted link, which may be surrounded by text. Any other input is returned as it is. */
export function extractInviteCode(text: string): string {
  const typed = text.trim()
  const code = /[?&]code=([^&#\s，。]*)/.exec(typed)?.[1]
  if (code === undefined) return typed
  try {
    return decodeURIComponent(code).trim()
  } catch {
    return code
  }
}
