import { readLostEnding } from '@/auth/sessionRecord'
import { setUnsentTextsAside } from '@/chat/engine/drafts/chatDrafts'
import { apiClient } from '@/core/http/apiClient'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { recoverLostEntries } from '@/core/storage/lastingStore'

/** A browser that was killed has forgotten its last minute: a sign-out must hold, and what was written must be there. */
export async function restoreLastRun(): Promise<void> {
  const ending = readLostEnding(await recoverLostEntries())
  if (ending === 'logout') clearAtSessionEnd('drafts')
  if (ending) {
    for (const slot of ['vault', 'theme', 'traces'] as const) clearAtSessionEnd(slot)
    apiClient.setToken(null)
  }
  setUnsentTextsAside()
}
