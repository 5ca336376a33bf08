import { useSyncStatusStore } from '@/localdata/syncStatusStore'

/**
 * Says "todo-updated" or "goal-updated" once a pass has sent such records that were written without a link. A screen
 * that was loaded before it has older ids and times.
 */
export function announcePushed(kind: 'todo' | 'goal'): void {
  let hasSent = false
  useSyncStatusStore.subscribe(({ syncProgress, syncState }) => {
    if (syncProgress?.currentItem?.startsWith(`${kind}:`)) hasSent = true
    if (!hasSent || syncState === 'syncing') return
    hasSent = false
    window.dispatchEvent(new Event(`${kind}-updated`))
  })
}
