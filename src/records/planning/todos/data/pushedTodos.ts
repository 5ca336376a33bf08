import { useSyncStatusStore } from '@/localdata/syncStatusStore'

/**
 * Says "todo-updated" once a pass has sent todos that were written without a link. A list that was loaded before it
 * has older ids and times.
 */
export function announcePushedTodos(): void {
  let hasSent = false
  useSyncStatusStore.subscribe(({ syncProgress, syncState }) => {
    if (syncProgress?.currentItem?.startsWith('todo:')) hasSent = true
    if (!hasSent || syncState === 'syncing') return
    hasSent = false
    window.dispatchEvent(new Event('todo-updated'))
  })
}
