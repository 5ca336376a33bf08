import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { userStore } from '@/core/session/userStore'

const KEY = 'privacy-changed'

function tellHere(detail: PrivacyChange, isOtherTab = false): void {
  window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail }))
  if (detail.privacy || detail.isDeleted)
    void import('./closeWhatShows').then(
      ({ closeWhatShows }) => closeWhatShows(detail, isOtherTab),
      () => undefined,
    )
}

/** Conversations, jottings and lists that are open lose the files, or show them again; those of other tabs too. */
export function tellPrivacyChange(change: PrivacyChange): void {
  tellHere(change)
  // The other tabs hear of the writing; nothing needs to stay.
  userStore.write(KEY, JSON.stringify(change))
  userStore.remove(KEY)
}

/** Each tab has copies of the server's answers in its own memory, which `scrubCopies` takes the files out of. */
export function followPrivacyOfOtherTabs(scrubCopies: (change: PrivacyChange) => Promise<unknown>): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key !== KEY || !newValue) return
    const change = JSON.parse(newValue) as PrivacyChange
    tellHere(change, true)
    if (change.privacy) scrubCopies(change).catch(() => undefined)
  })
}
