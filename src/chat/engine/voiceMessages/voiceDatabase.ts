import Dexie, { type Table } from 'dexie'
import { followRenewable } from '@/localdata/leavePage'
import type { ChatVoiceOutboxEntry } from './voiceOutbox'

/** Each entry holds its sound: one is never there without the other, whenever the browser is killed. */
class VoiceDatabase extends Dexie {
  declare voices: Table<ChatVoiceOutboxEntry, string>
  /** Those that are being sent at once. Whatever a window leaves here when it ends joins the queue. */
  declare underWay: Table<ChatVoiceOutboxEntry, string>

  constructor() {
    super('VelmorineVoices', { chromeTransactionDurability: 'strict' })
    this.use(followRenewable)
    this.version(1).stores({ voices: 'localMessageId, userId' })
    this.version(2).stores({ underWay: 'localMessageId, userId' })
  }
}

export const voiceDatabase = new VoiceDatabase()
