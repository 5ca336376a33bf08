import { useEffect } from 'react'
import { scrubPrivatizedFiles, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import type { NotesManager } from './list/NotesManager'

/**
 * Removes files that are moved into the private space from the jottings, and reloads the list when files are moved out.
 */
export function usePrivacyChanges(manager: NotesManager): void {
  useEffect(() => {
    const follow = (event: Event) => {
      const change = (event as CustomEvent<PrivacyChange>).detail
      manager.changeMessages((messages) => scrubPrivatizedFiles(messages, change) as typeof messages)
      if (!change.privacy) void manager.open()
    }
    window.addEventListener('privacy:vault-changed', follow)
    return () => window.removeEventListener('privacy:vault-changed', follow)
  }, [manager])
}
