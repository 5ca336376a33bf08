import { findLateSessionEnd, findLostSessionEnd, type LostSessionEnd } from '@/auth/sessionRecord'
import { setUnsentTextsAside } from '@/chat/engine/drafts/chatDrafts'
import { apiClient } from '@/core/http/apiClient'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { lostEntries } from '@/core/storage/durableStore'

/**
 * A killed browser may have lost its last minute of localStorage. Restores it, so that a user who has signed out stays
 * signed out, and unsent text is kept.
 */
export async function restoreLastRun(): Promise<void> {
  const { inTime, late } = lostEntries()
  clearAfter(findLostSessionEnd(await inTime))
  setUnsentTextsAside()
  void late.then((keys) => {
    if (!keys.length) return
    const ending = findLateSessionEnd(keys)
    clearAfter(ending)
    setUnsentTextsAside(keys)
    // The user has signed out, but the screen still shows their conversations.
    if (ending) location.reload()
  })
}

function clearAfter(ending: LostSessionEnd): void {
  if (!ending) return
  if (ending === 'logout') clearAtSessionEnd('drafts')
  for (const slot of ['vault', 'theme', 'traces'] as const) clearAtSessionEnd(slot)
  if (ending !== 'replaced') apiClient.setToken(null)
}
