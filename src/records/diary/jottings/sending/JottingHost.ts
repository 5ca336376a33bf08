import type { Jotting } from '../list/jotting'
import type { NotesManager } from '../list/NotesManager'

export type SavedJotting = Partial<Jotting> & Pick<Jotting, 'id'>

/** The list that shows a jotting while it is being sent, and the composer in which it was written. */
export interface JottingHost {
  list: Pick<NotesManager, 'find' | 'showMessage' | 'updateMessage' | 'removeMessage'>
  /** The key under which the composer keeps its draft. */
  draftKey: string
  /** Called once the server or this device has stored the jotting. */
  reportSaved: (jotting: SavedJotting) => void
}
