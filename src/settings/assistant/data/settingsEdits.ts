/** The user's changes to the assistant's settings. They are shown at once and saved one after the other. */
import { toast } from 'sonner'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { getDataOwner } from '@/localdata/currentUser'
import { peekQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { setAssistantName } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import {
  assistantSettingsQuery,
  reloadAssistantSettings,
  saveAssistantSettings,
  pendingSettings,
  withChanges,
  type SettingsChanges,
} from '@/services/assistantSettingsRecord'
import { UsersApi } from '@/services/UsersApi'

type Field = keyof AssistantSettings

interface SettingsEdits {
  /** Changes that the last loaded settings don't contain yet. The pages show them in place of the loaded values. */
  edits: AssistantSettings
  pending: number
  error: string
  notice: string
}

const NOTHING: SettingsEdits = { edits: {}, pending: 0, error: '', notice: '' }

export const useSettingsEdits = create<SettingsEdits>()(() => NOTHING)

/** Fields that have been saved. The next loaded settings contain them, so their edits are removed then. */
const settled = new Set<Field>()
/** A name that hasn't been sent yet, because an earlier save is still running. */
let waitingName: string | undefined
let lastSave = Promise.resolve(true)
let session = {}

onSessionEnd('traces', () => {
  session = {}
  settled.clear()
  waitingName = undefined
  lastSave = Promise.resolve(true)
  useSettingsEdits.setState(NOTHING, true)
})

const fieldsOf = (changes: AssistantSettings) => Object.keys(changes) as Field[]

function forget(fields: readonly Field[]): void {
  const rest = Object.entries(useSettingsEdits.getState().edits).filter(([field]) => !fields.includes(field as Field))
  useSettingsEdits.setState({ edits: Object.fromEntries(rest) })
  fields.forEach((field) => settled.delete(field))
}

/**
 * Returns a function that tells whether the session is still the same. After a sign-out, a late response must not
 * change the edits, even if the same user has signed in again.
 */
function watchSession(): () => boolean {
  const owner = getDataOwner()
  const started = session
  return () => session === started && getDataOwner() === owner
}

/** Shows the changes at once and saves them after all earlier ones. Resolves to false if they were refused. */
export function changeSettings({ customPromptBefore, ...newest }: SettingsChanges): Promise<boolean> {
  const fields = fieldsOf(newest)
  if (!fields.length) return lastSave
  // Updates all titles with the assistant's name at once, before it is saved.
  if (newest.name !== undefined) setAssistantName(newest.name)
  const isSameSession = watchSession()
  const { edits: before, pending } = useSettingsEdits.getState()
  const edits = withChanges(before, newest)
  // All task permissions are one field. If an earlier change of them hasn't been sent yet, it is skipped (`isReplaced`),
  // so this request has to contain it too.
  const changes: AssistantSettings = Object.fromEntries(fields.map((field) => [field, edits[field]]))
  useSettingsEdits.setState({ edits, pending: pending + 1, error: '', notice: '' })
  fields.forEach((field) => settled.delete(field))
  waitingName = newest.name ?? waitingName
  const isText = customPromptBefore !== undefined
  const save = lastSave.then(
    () => isSameSession() && saveInTurn(isText ? { ...changes, customPromptBefore } : changes, isSameSession),
  )
  lastSave = save
  return save
}

/**
 * Whether the user has changed all of these fields again. Then only the newer values are sent, so that on a slow
 * connection the server doesn't get every half-typed name. Custom instructions are always sent: if one version was left
 * out, the server's older text would look like an edit from another device at the next save.
 */
function isReplaced({ customPromptBefore, ...changes }: SettingsChanges): boolean {
  const { edits } = useSettingsEdits.getState()
  const isNewer = (field: Field) => field in edits && edits[field] !== changes[field]
  return customPromptBefore === undefined && fieldsOf(changes).every(isNewer)
}

/**
 * Sends unsaved text when the page is closed. If it was sent at the next start instead, it could overwrite newer text
 * from another device. A request that is already running isn't repeated, because the browser completes it.
 */
export function sendAtEnd(unsaved: AssistantSettings): void {
  const changes = waitingName === undefined ? unsaved : { name: waitingName, ...unsaved }
  if (fieldsOf(changes).length) void UsersApi.updateAssistantSettings(changes).catch(() => undefined)
}

async function saveInTurn(changes: SettingsChanges, isSameSession: () => boolean): Promise<boolean> {
  if (isReplaced(changes)) {
    useSettingsEdits.setState(({ pending }) => ({ pending: pending - 1 }))
    return true
  }
  if (changes.name === waitingName) waitingName = undefined
  let isSaved = true
  let shouldReload = false
  try {
    shouldReload = (await saveAssistantSettings(changes)) === 'saved'
    if (!isSameSession()) return true
    if (!shouldReload) useSettingsEdits.setState({ notice: '已保存在本机，联网后同步生效' })
  } catch (failure) {
    appLogger.error('[AssistantSettings] Failed to save assistant settings', { error: failureText(failure) })
    if (!isSameSession()) return false
    isSaved = false
    const error = messageOf(failure, '设置未保存，请检查网络后重试。')
    if (statusLines) useSettingsEdits.setState({ error })
    else toast.error(error)
  }
  // A field that was changed again in the meantime keeps its newer value.
  const { edits, pending } = useSettingsEdits.getState()
  const unchanged = fieldsOf(changes).filter((field) => edits[field] === changes[field])
  if (isSaved) unchanged.forEach((field) => settled.add(field))
  else {
    forget(unchanged)
    // The titles show a new name before it is saved, so they need the old one back.
    const known = peekQueryCache<AssistantSettings>(assistantSettingsQuery.key)?.payload
    if (known && unchanged.includes('name')) setAssistantName(known.name)
  }
  useSettingsEdits.setState({ pending: pending - 1 })
  // Reloads only after the last save. Otherwise the response could lack the last change, and the user would see the old
  // value again.
  if (shouldReload && pending === 1) void reloadAssistantSettings()
  return isSaved
}

/** Call this whenever the settings were loaded. It removes the edits that they already contain. */
export function takeRecord({ name }: AssistantSettings): void {
  if (settled.size) forget([...settled])
  const { edits, notice } = useSettingsEdits.getState()
  setAssistantName(edits.name ?? name)
  if (notice) void endNotice()
}

/** Removes the notice that changes are waiting for a connection, once they have been sent. */
async function endNotice(): Promise<void> {
  if (!(await pendingSettings())) useSettingsEdits.setState({ notice: '' })
}

/** Number of mounted status lines. If there is none, because the user has left the page, a toast shows the error. */
let statusLines = 0

/** Returns a function that removes the result of the last save, so that it isn't shown at the next visit. */
export function addStatusLine(): () => void {
  statusLines += 1
  return () => {
    statusLines -= 1
    useSettingsEdits.setState({ error: '', notice: '' })
  }
}
