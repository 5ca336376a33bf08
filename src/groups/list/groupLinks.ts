export const groupRoomHref = (groupId: string): string => `/group-chat?groupId=${encodeURIComponent(groupId)}`

/** The code in a pasted link, which may stand among words, or what was typed. */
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
