import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { userStore } from '@/core/session/userStore'

const KEY = 'privacy-changed'

function tellHere(detail: PrivacyChange): void {
  window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail }))
  if (detail.privacy || detail.isDeleted)
    void import('./removeFromOpenViews').then(
      ({ removeFromOpenViews }) => removeFromOpenViews(detail),
      () => undefined,
    )
}

/**
 * Announces that files were made private, or public again. Open chats, jottings and lists then hide or show them, also
 * in other tabs.
 */
export function announcePrivacyChange(change: PrivacyChange): void {
  tellHere(change)
  // The other tabs get a `storage` event that contains the value, so the value can be removed at once.
  userStore.write(KEY, JSON.stringify(change))
  userStore.remove(KEY)
}

/**
 * Updates this tab when the user makes files private, makes them public again or deletes them in another tab.
 * `scrubCopies` removes private files from the server responses that this tab has cached in its memory.
 */
export function followPrivacyOfOtherTabs(scrubCopies: (change: PrivacyChange) => Promise<unknown>): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key !== KEY || !newValue) return
    const change = JSON.parse(newValue) as PrivacyChange
    tellHere(change)
    if (change.privacy) scrubCopies(change).catch(() => undefined)
  })
}
