/** The account's assistant settings on this device: the cached settings, and the changes that are not sent yet. */
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { mergeTexts } from '@/core/text/mergeTexts'
import { getDataOwner } from '@/localdata/currentUser'
import { db, type OutboxItem } from '@/localdata/db'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import { currentOutboxUserId, enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import {
  fetchAndCache,
  readLocalFirst,
  writeLocalFirstAndNotify,
  type LocalFirstQuery,
} from '@/localdata/queryCache/localFirst'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { setAssistantName } from './assistantName'
import type { AssistantSettings } from './AssistantSettings'
import { UsersApi } from './UsersApi'

const WRITE_KEY = 'assistant-settings:update'

export interface SettingsChanges extends AssistantSettings {
  /** `customPrompt` as it was when the user began to edit it. It is needed to merge the changes of another device. */
  customPromptBefore?: string
}

export const assistantSettingsQuery: LocalFirstQuery<AssistantSettings> = {
  key: ['assistant-settings', 'detail'],
  schema: 1,
  // Changes that are not sent yet are newer than the server's values, so they replace them.
  fetcher: async () => withChanges(await UsersApi.getAssistantSettings(), await withDatabaseTimeout(pendingSettings())),
}

/** Applies `changes` to `settings`. If `changes` contains only some of the task permissions, the others are kept. */
export function withChanges(settings: AssistantSettings, changes: SettingsChanges = {}): AssistantSettings {
  const { customPromptBefore: before, ...rest } = changes
  const changed = { ...settings, ...rest }
  if (before !== undefined && settings.customPrompt !== undefined && rest.customPrompt !== undefined)
    changed.customPrompt = mergeTexts(before, settings.customPrompt, rest.customPrompt)
  const known = settings.remoteJobPermissions
  const chosen = rest.remoteJobPermissions
  if (!known || !chosen) return changed
  const privacy = known.privacy && chosen.privacy && { ...known.privacy, ...chosen.privacy }
  return { ...changed, remoteJobPermissions: { ...known, ...chosen, ...(privacy && { privacy }) } }
}

/** The queued changes, which the server may not have yet. */
export async function pendingSettings(): Promise<SettingsChanges | undefined> {
  const isWaiting = (item: OutboxItem) => item.idempotencyKey === WRITE_KEY && item.status !== 'dead'
  const item = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isWaiting).first()
  return item?.payload as SettingsChanges | undefined
}

/** Saves the given fields. If the server can't be reached, they are stored on this device and sent later. */
export async function saveAssistantSettings(
  changes: SettingsChanges,
  /** Task permissions that the user has never set are saved with these values. */
  defaults?: AssistantSettings,
): Promise<'saved' | 'queued'> {
  const owner = getDataOwner()
  const sent = networkStatusMonitor.canRequest() ? await trySending(changes, defaults) : undefined
  // If another user has signed in meanwhile, the changes must not get into their queue or cached settings.
  if (getDataOwner() !== owner) throw new Error('The session ended before the settings were saved')
  const isLastWord = sent && (await dropQueuedFields(WRITE_KEY, Object.keys(changes)))
  if (!isLastWord) await queueAssistantSettingsUpdate(changes)
  await updateCachedSettings(sent ?? changes)
  return sent ? 'saved' : 'queued'
}

/** Returns what was sent, or `undefined` if the server could not be reached. Throws if the server refuses. */
async function trySending(
  changes: SettingsChanges,
  defaults?: AssistantSettings,
): Promise<AssistantSettings | undefined> {
  try {
    const whole = await mergeWithLatest(changes, async () =>
      withChanges(defaults ?? {}, await assistantSettingsQuery.fetcher()),
    )
    await UsersApi.updateAssistantSettings(whole)
    return whole
  } catch (failure) {
    if (shouldUseLocalFallback(failure)) return undefined
    throw failure
  }
}

/**
 * The server replaces task permissions and `customPrompt` as a whole, and the cached settings may be stale: sending
 * them back could allow tasks to read diaries again although another device has forbidden it. So the changes are
 * applied to the server's latest values.
 */
async function mergeWithLatest(
  { customPromptBefore, ...changes }: SettingsChanges,
  readLatest: () => Promise<AssistantSettings>,
): Promise<AssistantSettings> {
  if (!changes.remoteJobPermissions && customPromptBefore === undefined) return changes
  const whole = withChanges(await readLatest(), { ...changes, customPromptBefore })
  const fields = Object.keys(changes) as (keyof AssistantSettings)[]
  return Object.fromEntries(fields.map((field) => [field, whole[field]]))
}

/** Merges all offline changes into one queued write with the latest value of each field. */
async function queueAssistantSettingsUpdate(changes: SettingsChanges): Promise<void> {
  const waiting = await pendingSettings()
  const { remoteJobPermissions } = withChanges(waiting ?? {}, changes)
  // Merging needs the last `customPrompt` that the server and this device had in common. If an earlier change is still
  // queued, that is the text from before the earlier change.
  const customPromptBefore = waiting?.customPromptBefore ?? changes.customPromptBefore
  await enqueueOfflineWrite({
    entity: 'assistant-settings',
    action: 'update',
    payload: {
      ...changes,
      ...(remoteJobPermissions && { remoteJobPermissions }),
      ...(customPromptBefore !== undefined && { customPromptBefore }),
    },
    idempotencyKey: WRITE_KEY,
    mergePayload: 'shallow',
  })
}

/** Does nothing without cached settings: the few changed fields would be taken for the complete settings. */
async function updateCachedSettings(changes: SettingsChanges): Promise<void> {
  const { data } = await readLocalFirst(assistantSettingsQuery)
  if (data) await writeLocalFirstAndNotify(assistantSettingsQuery.key, withChanges(data, changes))
}

/** Reads the settings again and updates all screens that show them. */
export async function reloadAssistantSettings(): Promise<void> {
  try {
    await fetchAndCache(assistantSettingsQuery, { dedupe: false })
    notifyLocalFirstInvalidation(assistantSettingsQuery.key[0])
  } catch (failure) {
    // This failure is harmless: the cached settings already contain the changes.
    appLogger.debug('[AssistantSettings] 保存后重新读取失败', { error: failureText(failure) })
  }
}

/** Sends what was changed offline. */
export async function sendAssistantSettings(item: OutboxItem): Promise<void> {
  const changes = (item.payload ?? {}) as SettingsChanges
  await UsersApi.updateAssistantSettings(await mergeWithLatest(changes, UsersApi.getAssistantSettings))
  // At the start of the app, the server's old name was read before this change was sent.
  if (changes.name !== undefined) setAssistantName(changes.name)
  void reloadAssistantSettings()
}
