import { isDesktopWeb } from '@/core/platform/platform'
import type { Conversation } from '../Conversation'

/** The kinds of sources from which the user can attach something. */
export type AttachSource = 'album' | 'camera' | 'files' | 'folder' | 'drive' | 'skills'

/** Returns the attachment sources that a conversation offers, in the order of its menu. */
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
