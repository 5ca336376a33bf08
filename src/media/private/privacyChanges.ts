import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { userStore } from '@/core/session/userStore'

const KEY = 'privacy-changed'

const tellHere = (detail: PrivacyChange): boolean =>
  window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail }))

/** Conversations, jottings and lists that are open lose the files, or show them again; those of other tabs too. */
export function tellPrivacyChange(fileIds: readonly string[], privacy: boolean, isDeleted = false): void {
  const detail: PrivacyChange = { fileIds: [...fileIds], privacy, isDeleted }
  tellHere(detail)
  // The other tabs hear of the writing; nothing needs to stay.
  userStore.write(KEY, JSON.stringify(detail))
  userStore.remove(KEY)
}

export function followPrivacyOfOtherTabs(): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === KEY && newValue) tellHere(JSON.parse(newValue) as PrivacyChange)
  })
}
