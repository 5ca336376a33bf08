/** The account's assistant settings on this device: one cached record, and the changes that wait for the network. */
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getDataOwner } from '@/localdata/currentUser'
import { db, type OutboxItem } from '@/localdata/db'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import { currentOutboxUserId, enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import {
  fetchAndCache,
  notifyLocalFirstInvalidation,
  readLocalFirst,
  writeLocalFirstAndNotify,
  type LocalFirstQuery,
} from '@/localdata/queryCache/localFirst'
import type { AssistantSettings } from './AssistantSettings'
import { UsersApi } from './UsersApi'

const WRITE_KEY = 'assistant-settings:update'

export const assistantSettingsQuery: LocalFirstQuery<AssistantSettings> = {
  key: ['assistant-settings', 'detail'],
  schema: 1,
  policy: { ttlMs: 600_000 },
  // What waits here is newer than what the server knows.
  fetcher: async () => ({ ...(await UsersApi.getAssistantSettings()), ...(await waitingSettings()) }),
}

/** The changes that the server may not have heard of yet. */
export async function waitingSettings(): Promise<AssistantSettings | undefined> {
  const isWaiting = (item: OutboxItem) => item.idempotencyKey === WRITE_KEY && item.status !== 'dead'
  const item = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isWaiting).first()
  return item?.payload as AssistantSettings | undefined
}

/** Saves the given fields, now or when the network is back. Fails only if neither is possible. */
export async function saveAssistantSettings(changes: AssistantSettings): Promise<'saved' | 'queued'> {
  const owner = getDataOwner()
  const isSent = networkStatusMonitor.canRequest() && (await trySending(changes))
  // Whoever has signed in meanwhile must not get them, neither in the queue nor in the record.
  if (getDataOwner() !== owner) throw new Error('The session ended before the settings were saved')
  const isLastWord = isSent && (await dropQueuedFields(WRITE_KEY, Object.keys(changes)))
  if (!isLastWord) await queueAssistantSettingsUpdate(changes)
  await keepInRecord(changes)
  return isSent ? 'saved' : 'queued'
}

/** False if the server could not be reached; a refusal is thrown. */
async function trySending(changes: AssistantSettings): Promise<boolean> {
  try {
    await UsersApi.updateAssistantSettings(changes)
    return true
  } catch (failure) {
    if (shouldUseLocalFallback(failure)) return false
    throw failure
  }
}

/** All changes made offline share one write, with the latest value of each field. */
const queueAssistantSettingsUpdate = (payload: AssistantSettings): Promise<OutboxItem> =>
  enqueueOfflineWrite({
    entity: 'assistant-settings',
    action: 'update',
    payload,
    idempotencyKey: WRITE_KEY,
    mergePayload: 'shallow',
  })

/** Without a record there is nothing to change: a few fields alone would pass for the whole. */
async function keepInRecord(changes: AssistantSettings): Promise<void> {
  const { data } = await readLocalFirst(assistantSettingsQuery)
  if (data) await writeLocalFirstAndNotify(assistantSettingsQuery.key, { ...data, ...changes })
}

/** Asks for the record anew; every screen that shows it hears of the answer. */
export async function reloadAssistantSettings(): Promise<void> {
  try {
    await fetchAndCache(assistantSettingsQuery, { dedupe: false })
    notifyLocalFirstInvalidation(assistantSettingsQuery.key[0])
  } catch (failure) {
    // The record on the device has the changes already.
    appLogger.debug('[AssistantSettings] 保存后重新读取失败', { error: failureText(failure) })
  }
}

/** Sends what was changed offline. */
export async function sendAssistantSettings(item: OutboxItem): Promise<void> {
  await UsersApi.updateAssistantSettings((item.payload ?? {}) as AssistantSettings)
  void reloadAssistantSettings()
}
