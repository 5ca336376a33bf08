import { useSyncExternalStore } from 'react'
import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { getDataOwner } from '@/localdata/currentUser'

/** A request that the user often sends to the same task, with one tap. It is stored on this device only. */
export interface QuickTask {
  id: string
  rootJobId: string
  title: string
  prompt: string
  createdAt: number
  updatedAt: number
}

const MAX_STORED = 50
const CHANGED = 'velmorine:remote-job-quick-tasks-changed'
const UNNAMED_QUICK_TASK = '快捷任务'

/** Stored per user, so that the same user finds them again after a session has expired. */
const keyOf = (userId = getDataOwner()) => `velmorine:remote-job-quick-tasks:v1:${userId}`

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')
const numberOf = (value: unknown, otherwise: number): number => (Number.isFinite(value) ? (value as number) : otherwise)

function parse(stored: string | null): QuickTask[] {
  let list: unknown
  try {
    list = JSON.parse(stored ?? '[]')
  } catch {
    return []
  }
  if (!Array.isArray(list)) return []
  return list.flatMap((item: Partial<QuickTask> | null) => {
    const { id, rootJobId, title, prompt } = item ?? {}
    const createdAt = numberOf(item?.createdAt, 0)
    const task = {
      id: textOf(id),
      rootJobId: textOf(rootJobId),
      title: textOf(title) || UNNAMED_QUICK_TASK,
      prompt: textOf(prompt),
      createdAt,
      updatedAt: numberOf(item?.updatedAt, createdAt),
    }
    return task.id && task.rootJobId && task.prompt ? [task] : []
  })
}

export const readQuickTasks = (): QuickTask[] => parse(keyValueStore.read(keyOf()))

function write(tasks: readonly QuickTask[]): void {
  keyValueStore.write(keyOf(), JSON.stringify(tasks.slice(0, MAX_STORED)))
  window.dispatchEvent(new Event(CHANGED))
}

/**
 * Saves a quick task. Each cloud task has only one, so an earlier one is replaced. Returns `undefined` if the request is
 * empty.
 */
export function saveQuickTask(task: Pick<QuickTask, 'rootJobId' | 'title' | 'prompt'>): QuickTask | undefined {
  const [rootJobId, title, prompt] = [task.rootJobId.trim(), task.title.trim(), task.prompt.trim()]
  if (!rootJobId || !prompt) return undefined
  const tasks = readQuickTasks()
  const known = tasks.find((each) => each.rootJobId === rootJobId)
  const now = Date.now()
  const saved = known
    ? { ...known, title: title || known.title, prompt, updatedAt: now }
    : { id: generateUuid(), rootJobId, title: title || UNNAMED_QUICK_TASK, prompt, createdAt: now, updatedAt: now }
  write(known ? tasks.map((each) => (each === known ? saved : each)) : [saved, ...tasks])
  return saved
}

/** Removes the quick task with this `id`, or the quick task of the cloud task `rootJobId`. */
export function removeQuickTask(gone: { id: string } | { rootJobId: string }): void {
  const isGone = (task: QuickTask) => ('id' in gone ? task.id === gone.id : task.rootJobId === gone.rootJobId)
  const tasks = readQuickTasks()
  const left = tasks.filter((task) => !isGone(task))
  if (left.length < tasks.length) write(left)
}

export const forgetQuickTasks = (userId: string): void => keyValueStore.remove(keyOf(userId))

function subscribe(listener: () => void): () => void {
  const storageChanged = ({ key }: StorageEvent) => {
    if (key === keyOf() || key === null) listener()
  }
  window.addEventListener(CHANGED, listener)
  window.addEventListener('storage', storageChanged)
  return () => {
    window.removeEventListener(CHANGED, listener)
    window.removeEventListener('storage', storageChanged)
  }
}

/** The current quick tasks, including changes made in another window. */
export const useQuickTasks = (): QuickTask[] =>
  parse(useSyncExternalStore(subscribe, () => keyValueStore.read(keyOf())))
