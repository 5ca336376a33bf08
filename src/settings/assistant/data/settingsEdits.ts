/** What the user changes of the assistant: on view at once, saved one change after another. */
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { getDataOwner } from '@/localdata/currentUser'
import { setAssistantName } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import {
  reloadAssistantSettings,
  saveAssistantSettings,
  waitingSettings,
  withChanges,
  type SettingsChanges,
} from '@/services/assistantSettingsRecord'
import { UsersApi } from '@/services/UsersApi'

type Field = keyof AssistantSettings

interface SettingsEdits {
  /** Newer than the record on the device; they lie over it. */
  edits: AssistantSettings
  pending: number
  error: string
  notice: string
}

const NOTHING: SettingsEdits = { edits: {}, pending: 0, error: '', notice: '' }

export const useSettingsEdits = create<SettingsEdits>()(() => NOTHING)

/** Fields whose save has ended: the next record has them, and the edit can go. */
const settled = new Set<Field>()
/** Has not gone out yet: it waits behind what is on its way. */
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

/** Says whether the session still runs. The same user may have signed in again, and counts from 0. */
function watchSession(): () => boolean {
  const owner = getDataOwner()
  const started = session
  return () => session === started && getDataOwner() === owner
}

/** Shows the changes at once and saves them after those made before; false if they were refused and taken back. */
export function changeSettings({ customPromptBefore, ...newest }: SettingsChanges): Promise<boolean> {
  const fields = fieldsOf(newest)
  if (!fields.length) return lastSave
  const isSameSession = watchSession()
  const { edits: before, pending } = useSettingsEdits.getState()
  const edits = withChanges(before, newest)
  // Task permissions take along those that were changed a moment ago.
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
 * Each letter of a name asks for a save. Sent one by one over a slow link, a half-written name would be what stays of
 * them when the app is closed. Instructions are merged by what stood before them, so each of theirs is sent.
 */
function isReplaced({ customPromptBefore, ...changes }: SettingsChanges): boolean {
  const { edits } = useSettingsEdits.getState()
  const isNewer = (field: Field) => field in edits && edits[field] !== changes[field]
  return customPromptBefore === undefined && fieldsOf(changes).every(isNewer)
}

/**
 * The page ends, and no name that waits for its turn would ever go out. Nor may it wait for the next start: another device
 * may have given a newer one by then. One that is on its way may have arrived, and sent again it would undo that.
 */
export function sendNameAtEnd(unsaved: string | undefined): void {
  const name = unsaved ?? waitingName
  if (name !== undefined) void UsersApi.updateAssistantSettings({ name }).catch(() => undefined)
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
    useSettingsEdits.setState({ error: messageOf(failure, '设置未保存，请检查网络后重试。') })
  }
  // A field that was changed again meanwhile keeps its newer value.
  const { edits, pending } = useSettingsEdits.getState()
  const unchanged = fieldsOf(changes).filter((field) => edits[field] === changes[field])
  if (isSaved) unchanged.forEach((field) => settled.add(field))
  else forget(unchanged)
  useSettingsEdits.setState({ pending: pending - 1 })
  // An answer between two saves would be older than the second.
  if (shouldReload && pending === 1) void reloadAssistantSettings()
  return isSaved
}

/** A record has come: it has what was saved before. */
export function takeRecord({ name }: AssistantSettings): void {
  if (settled.size) forget([...settled])
  const { edits, notice } = useSettingsEdits.getState()
  setAssistantName(edits.name ?? name)
  if (notice) void endNotice()
}

/** It speaks of changes that wait for the link. */
async function endNotice(): Promise<void> {
  if (!(await waitingSettings())) useSettingsEdits.setState({ notice: '' })
}

/** How a save went is told where it was made, and not at the next visit. */
export const forgetOutcome = (): void => useSettingsEdits.setState({ error: '', notice: '' })
