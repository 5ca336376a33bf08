import { useEffect } from 'react'
import { scrubPrivatizedFiles, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import type { NotesManager } from './list/NotesManager'

/** Files that move into the vault leave the jottings at once; those that come out are asked for again. */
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
