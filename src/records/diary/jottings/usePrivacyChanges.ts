import { useEffect } from 'react'
import { scrubPrivatizedFiles, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import type { NotesManager } from './list/NotesManager'

/**
 * When files are moved into the private space, removes them from the jottings. When they are moved out, reloads the
 * list.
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
