/** The account's assistant settings on this device: one cached record, and the changes that wait for the network. */
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { mergeTexts } from '@/core/text/mergeTexts'
import { getDataOwner } from '@/localdata/currentUser'
import { db, type OutboxItem } from '@/localdata/db'
import { inTime } from '@/localdata/inTime'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import { currentOutboxUserId, enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import {
  fetchAndCache,
  readLocalFirst,
  writeLocalFirstAndNotify,
  type LocalFirstQuery,
} from '@/localdata/queryCache/localFirst'
import type { AssistantSettings } from './AssistantSettings'
import { UsersApi } from './UsersApi'

const WRITE_KEY = 'assistant-settings:update'

export interface SettingsChanges extends AssistantSettings {
  /** The instructions as they stood when the user began to write: what another device has added since stays. */
  customPromptBefore?: string
}

export const assistantSettingsQuery: LocalFirstQuery<AssistantSettings> = {
  key: ['assistant-settings', 'detail'],
  schema: 1,
  policy: { ttlMs: 600_000, eachVisit: true },
  // What waits here is newer than what the server knows.
  fetcher: async () => withChanges(await UsersApi.getAssistantSettings(), await inTime(waitingSettings())),
}

/** Task permissions are chosen on three pages, so a change names only its own part of them. */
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

/** The changes that the server may not have heard of yet. */
export async function waitingSettings(): Promise<SettingsChanges | undefined> {
  const isWaiting = (item: OutboxItem) => item.idempotencyKey === WRITE_KEY && item.status !== 'dead'
  const item = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isWaiting).first()
  return item?.payload as SettingsChanges | undefined
}

/** Saves the given fields, now or when the network is back. Fails only if neither is possible. */
export async function saveAssistantSettings(
  changes: SettingsChanges,
  /** What an account that has never chosen them gets besides. */
  defaults?: AssistantSettings,
): Promise<'saved' | 'queued'> {
  const owner = getDataOwner()
  const sent = networkStatusMonitor.canRequest() ? await trySending(changes, defaults) : undefined
  // A user who has signed in meanwhile must not get them, neither in the queue nor in the record.
  if (getDataOwner() !== owner) throw new Error('The session ended before the settings were saved')
  const isLastWord = sent && (await dropQueuedFields(WRITE_KEY, Object.keys(changes)))
  if (!isLastWord) await queueAssistantSettingsUpdate(changes)
  await keepInRecord(sent ?? changes)
  return sent ? 'saved' : 'queued'
}

/** What was sent; nothing if the server could not be reached. A refusal is thrown. */
async function trySending(
  changes: SettingsChanges,
  defaults?: AssistantSettings,
): Promise<AssistantSettings | undefined> {
  try {
    const whole = await overLatest(changes, async () =>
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
 * The server replaces task permissions and instructions as a whole. The record on this device may be old: sent back,
 * it would open diaries again that another device has closed. So the rest is asked for just before.
 */
async function overLatest(
  { customPromptBefore, ...changes }: SettingsChanges,
  readLatest: () => Promise<AssistantSettings>,
): Promise<AssistantSettings> {
  if (!changes.remoteJobPermissions && customPromptBefore === undefined) return changes
  const whole = withChanges(await readLatest(), { ...changes, customPromptBefore })
  const fields = Object.keys(changes) as (keyof AssistantSettings)[]
  return Object.fromEntries(fields.map((field) => [field, whole[field]]))
}

/** All changes made offline share one write, with the latest value of each field. */
async function queueAssistantSettingsUpdate(changes: SettingsChanges): Promise<void> {
  const waiting = await waitingSettings()
  const { remoteJobPermissions } = withChanges(waiting ?? {}, changes)
  // The server has never seen the text that waits: what it knows is the text before that one.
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

/** Without a record there is nothing to change: a few fields alone would pass for the whole. */
async function keepInRecord(changes: SettingsChanges): Promise<void> {
  const { data } = await readLocalFirst(assistantSettingsQuery)
  if (data) await writeLocalFirstAndNotify(assistantSettingsQuery.key, withChanges(data, changes))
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
  const changes = (item.payload ?? {}) as SettingsChanges
  await UsersApi.updateAssistantSettings(await overLatest(changes, UsersApi.getAssistantSettings))
  void reloadAssistantSettings()
}
