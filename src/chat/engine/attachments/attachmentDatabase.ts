import Dexie, { type Table } from 'dexie'
import { abortOnPageLeave } from '@/localdata/abortOnPageLeave'
import type { StoredAttachments, StoredTurn } from './draftAttachments'

class AttachmentDatabase extends Dexie {
  declare waiting: Table<StoredAttachments, string>
  /**
   * Messages that are being sent. If the page is closed too early, they are put back into the composer when the user
   * opens the chat again.
   */
  declare turns: Table<StoredTurn, string>

  constructor() {
    super('VelmorineAttachments')
    this.use(abortOnPageLeave)
    this.version(1).stores({ waiting: 'key, userId', turns: 'key, userId' })
  }
}

export const attachmentDatabase = new AttachmentDatabase()
