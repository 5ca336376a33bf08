import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'

/** Conversations, jottings and lists that are open lose the files, or show them again. */
export function tellPrivacyChange(fileIds: string[], privacy: boolean, isDeleted = false): void {
  const detail: PrivacyChange = { fileIds, privacy, isDeleted }
  window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail }))
}
