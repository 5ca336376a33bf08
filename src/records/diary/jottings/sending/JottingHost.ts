import type { Jotting } from '../list/jotting'
import type { NotesManager } from '../list/NotesManager'

export type SavedJotting = Partial<Jotting> & Pick<Jotting, 'id'>

/** The list in which a jotting stands while it is on its way, and the field from which it came. */
export interface JottingHost {
  list: Pick<NotesManager, 'find' | 'showMessage' | 'updateMessage' | 'removeMessage'>
  /** Where the field keeps its draft. */
  draftKey: string
  /** The jotting stands at the server, or in this device's store. */
  reportSaved: (jotting: SavedJotting) => void
}
