import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { announcePushed } from './announcePushed'

test('once a pass has sent todos, and only then, the lists are told to ask again', () => {
  const heard = vi.fn()
  window.addEventListener('todo-updated', heard)
  announcePushed('todo')
  const { setSyncState, setSyncProgress } = useSyncStatusStore.getState()
  const pass = (items: string[]) => {
    setSyncState('syncing')
    items.forEach((currentItem, at) => setSyncProgress({ current: at + 1, total: items.length, currentItem }))
    expect(heard).not.toHaveBeenCalled()
    setSyncState('idle')
    setSyncProgress(null)
  }
  pass(['diary:update'])
  expect(heard).not.toHaveBeenCalled()
  pass(['todo:create', 'todo:update', 'diary:update'])
  expect(heard).toHaveBeenCalledOnce()
})
