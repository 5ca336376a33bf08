import Dexie, { type Table } from 'dexie'
import { followRenewable } from '@/localdata/leavePage'
import type { ChatVoiceOutboxEntry } from './voiceOutbox'

/** Each entry contains its audio, so that a crash can't leave one without the other. */
class VoiceDatabase extends Dexie {
  declare voices: Table<ChatVoiceOutboxEntry, string>
  /** Recordings that are being sent directly. If the window is closed meanwhile, they are moved to `voices`. */
  declare underWay: Table<ChatVoiceOutboxEntry, string>

  constructor() {
    super('VelmorineVoices', { chromeTransactionDurability: 'strict' })
    this.use(followRenewable)
    this.version(1).stores({ voices: 'localMessageId, userId' })
    this.version(2).stores({ underWay: 'localMessageId, userId' })
  }
}

export const voiceDatabase = new VoiceDatabase()
