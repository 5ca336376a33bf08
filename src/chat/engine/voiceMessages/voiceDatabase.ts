import Dexie, { type Table } from 'dexie'
import { abortOnPageLeave } from '@/localdata/abortOnPageLeave'
import type { ChatVoiceOutboxEntry } from './voiceOutbox'

/** Each entry contains its audio, so that a crash can't leave one without the other. */
class VoiceDatabase extends Dexie {
  declare voices: Table<ChatVoiceOutboxEntry, string>
  /** Recordings that are being sent directly. If the window is closed meanwhile, they are moved to `voices`. */
  declare underWay: Table<ChatVoiceOutboxEntry, string>

  constructor() {
    super('VelmorineVoices', { chromeTransactionDurability: 'strict' })
    this.use(abortOnPageLeave)
    this.version(1).stores({ voices: 'localMessageId, userId' })
    this.version(2).stores({ underWay: 'localMessageId, userId' })
  }
}

export const voiceDatabase = new VoiceDatabase()
