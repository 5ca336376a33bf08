import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { isNotFound } from '@/core/http/ApiError'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { memoriesApi, type AiMemory, type AiMemoryInput } from '@/services/memoriesApi'

/** What every turn takes along first, then what weighs more, then what was changed last. */
const compareAiMemories = (a: AiMemory, b: AiMemory): number =>
  Number(b.pinned) - Number(a.pinned) || b.importance - a.importance || b.updatedAt.localeCompare(a.updatedAt)

/** The memories as the server last gave them; the device keeps no copy. */
export function useAiMemories() {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const [items, setItems] = useState<readonly AiMemory[]>()
  const [hasFailed, setHasFailed] = useState(false)
  const [busyId, setBusyId] = useState<string>()
  const newest = useRef(0)
  const isLoading = useRef(false)

  const load = (): void => {
    const own = ++newest.current
    isLoading.current = true
    const show = (memories: readonly AiMemory[]) => {
      if (own !== newest.current) return
      isLoading.current = false
      setItems(memories)
      setHasFailed(false)
    }
    const fail = (failure: unknown) => {
      if (own !== newest.current) return
      isLoading.current = false
      appLogger.warnUnlessTransient('[Memory] 长期记忆加载失败', failure)
      setHasFailed(true)
    }
    memoriesApi.list().then(show, fail)
  }
  const begin = useEffectEvent(() => {
    if (isActive) load()
  })
  // A pane that a finger draws in is there before it is on view, and without a link no return refreshes it.
  const beginOnce = useEffectEvent(() => {
    if (!items && !isLoading.current) begin()
  })
  useEffect(() => beginOnce(), [isActive])
  useEffect(() => (hasFailed ? whenServerReturns(() => begin()) : undefined), [hasFailed])
  // At each visit: the chat, another window or another device may have changed them since.
  useRefreshOnFocus({ active: isActive, onRefresh: () => isLoading.current || load() })

  const change = (next: (items: readonly AiMemory[]) => readonly AiMemory[]) => {
    setItems((now) => now && next(now))
    // A list on its way is older than the change, and nobody knows the others before there is one.
    if (isLoading.current || !items) load()
  }
  const busyWith = async (id: string, work: () => Promise<void>): Promise<void> => {
    setBusyId(id)
    try {
      await work()
    } catch (failure) {
      appLogger.error('[Memory] 长期记忆保存失败', { error: failureText(failure) })
      // Deleted on another device.
      if (isNotFound(failure)) load()
      throw failure
    } finally {
      setBusyId((now) => (now === id ? undefined : now))
    }
  }

  const create = async (memory: AiMemoryInput): Promise<void> => {
    const created = await memoriesApi.create(memory)
    change((now) => [created, ...now.filter(({ id }) => id !== created.id)])
  }
  const update = (id: string, changes: Partial<AiMemoryInput>): Promise<void> =>
    busyWith(id, async () => {
      const updated = await memoriesApi.update(id, changes)
      change((now) => now.map((memory) => (memory.id === id ? updated : memory)).sort(compareAiMemories))
    })
  const remove = (id: string): Promise<void> =>
    busyWith(id, async () => {
      await memoriesApi.remove(id)
      change((now) => now.filter((memory) => memory.id !== id))
    })
  return { items, hasFailed, busyId, load, create, update, remove }
}
