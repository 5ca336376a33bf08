import { writeFirstChatSnapshot } from '@/chat/engine/history/chatSnapshots'
import { normalizeChatMessages } from '@/chat/engine/messages/normalizeChatMessages'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { reportInterruptedFolders } from '@/drive/uploading/reportInterruptedFolders'
import { createOfflineWriteSender } from '@/localdata/outbox/offlineWriteEntities'
import { startOutboxAutoDrain } from '@/localdata/outbox/startOutboxAutoDrain'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { sendAbandonedTexts } from '@/records/diary/jottings/sending/sendText'
import { storeAbandonedDiaries } from '@/records/diary/writing/storeAbandonedDiaries'
import { storeAbandonedGoals } from '@/records/planning/goals/detail/storeAbandonedGoals'
import { AiApi } from '@/services/AiApi'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import { LocalDataMaintenance } from '@/sync/localDataMaintenance'
import { SyncEngine } from '@/sync/SyncEngine'

export { restoreUnsentQuestions } from './restoreUnsentQuestions'

const WARM_MESSAGES = 20

let initialized = false

async function attempt(message: string, step: () => Promise<unknown>): Promise<void> {
  try {
    await step()
  } catch (failure) {
    appLogger.error(message, { error: String(failure) })
  }
}

/** Connects the data on the device with the session. Failures are logged, and never stop the app. */
export const OfflineEngine = {
  async initialize(): Promise<void> {
    if (initialized) return
    initialized = true
    await attempt('[Offline] 同步引擎初始化失败', SyncEngine.initialize)
    mediaUploadQueue.start()
  },

  pullAll: (userId: string): Promise<void> =>
    attempt('[Offline] 拉取服务器数据失败', async () => {
      await storeAbandonedDiaries()
      void storeAbandonedGoals()
      void sendAbandonedTexts()
      void reportInterruptedFolders()
      await SyncEngine.pullFromServer(userId)
      await SyncEngine.sync()
      await mediaUploadQueue.flush()
    }),

  startOutbox: (): (() => void) => startOutboxAutoDrain(createOfflineWriteSender()),

  /** Returns false if some of the user's data is still on the device. */
  async onLogout(userId?: string | null): Promise<boolean> {
    const isCleared = await LocalDataMaintenance.clearAllLocalData(userId || 'anonymous')
    useSyncStatusStore.getState().reset()
    return isCleared
  },
}

/** Caches the latest messages of the chat if the device has none yet. Otherwise the chat could be empty offline. */
export async function warmAssistantChatSnapshot(userId?: string): Promise<void> {
  if (!userId || !networkService.getStatus()) return
  try {
    const page = await AiApi.getChatHistory({ sessionId: DEFAULT_CHAT_SESSION_ID, limit: WARM_MESSAGES })
    const messages = await normalizeChatMessages(page.messages)
    if (!messages.length) return
    await writeFirstChatSnapshot({
      key: DEFAULT_CHAT_SESSION_ID,
      userId,
      messages,
      cursor: page.nextCursor ?? null,
      hasMore: Boolean(page.hasMore),
      updatedAt: new Date(),
    })
    appLogger.info('[Chat] 已预热管家会话快照', { count: messages.length })
  } catch (failure) {
    appLogger.warn('[Chat] 预热管家会话快照失败（忽略）', { error: String(failure) })
  }
}
