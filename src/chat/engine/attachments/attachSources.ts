import { isDesktopWeb } from '@/core/platform/platform'
import type { Conversation } from '../Conversation'

/** Where something comes from that goes along with a message. */
export type AttachSource = 'album' | 'camera' | 'files' | 'folder' | 'drive' | 'skills'

/** What can be added in a conversation, in the order of its menu. */
export function attachSources(
  { takesAttachments, takesDriveItems, takesSkills }: Partial<Conversation>,
  hasOwnDrive = false,
): AttachSource[] {
  if (!takesAttachments) return []
  return [
    'album',
    ...(isDesktopWeb() ? [] : (['camera'] as const)),
    'files',
    ...(takesDriveItems ? (['folder'] as const) : []),
    ...(takesDriveItems || hasOwnDrive ? (['drive'] as const) : []),
    ...(takesSkills ? (['skills'] as const) : []),
  ]
}
