import { readLateEnding, readLostEnding, type LostEnding } from '@/auth/sessionRecord'
import { setUnsentTextsAside } from '@/chat/engine/drafts/chatDrafts'
import { apiClient } from '@/core/http/apiClient'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { lostEntries } from '@/core/storage/lastingStore'

/** A browser that was killed has forgotten its last minute: a sign-out must hold, and what was written must be there. */
export async function restoreLastRun(): Promise<void> {
  const { inTime, late } = lostEntries()
  clearAfter(readLostEnding(await inTime))
  setUnsentTextsAside()
  void late.then((keys) => {
    if (!keys.length) return
    const ending = readLateEnding(keys)
    clearAfter(ending)
    setUnsentTextsAside(keys)
    // The screen shows conversations although their user has signed out.
    if (ending) location.reload()
  })
}

function clearAfter(ending: LostEnding): void {
  if (!ending) return
  if (ending === 'logout') clearAtSessionEnd('drafts')
  for (const slot of ['vault', 'theme', 'traces'] as const) clearAtSessionEnd(slot)
  if (ending !== 'replaced') apiClient.setToken(null)
}
