import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor, type ConnectivityState } from '@/core/link/networkStatusMonitor'
import { updatePendingCount } from '@/localdata/countPending'
import { db } from '@/localdata/db'
import { useOutboxConflictStore } from '@/localdata/outbox/conflicts'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { GlobalOfflineIndicator, PageOfflineIndicator } from './OfflineIndicator'

const setLink = (state: ConnectivityState) => {
  const snapshot = { ...networkStatusMonitor.get(), state }
  vi.spyOn(networkStatusMonitor, 'get').mockReturnValue(snapshot)
}
const write = (at: number) =>
  enqueueOfflineWrite({ entity: 'settings', action: 'update', payload: {}, idempotencyKey: String(at) })
const text = () => screen.queryByRole('status')?.textContent

beforeEach(async () => {
  await db.outbox.clear()
  useSyncStatusStore.getState().reset()
  useOutboxConflictStore.getState().reset()
})
afterEach(() => vi.restoreAllMocks())

test.each<[ConnectivityState, number, number, string | undefined]>([
  ['online', 3, 5, undefined],
  ['offline', 3, 5, '已离线（5 条待同步）'],
  ['offline', 0, 0, '已离线'],
  ['degraded', 2, 0, '服务暂不可用，已离线（2 条待同步）'],
  ['degraded', 0, 0, '服务暂不可用，已进入离线模式'],
])('%s with %i records and %i other changes waiting: %s', async (state, queued, others, expected) => {
  setLink(state)
  useSyncStatusStore.getState().setPendingCount(queued)
  for (let at = 0; at < others; at += 1) await write(at)
  render(<GlobalOfflineIndicator />)
  await waitFor(() => expect(text()).toBe(expected))
})

test('a conflict is shown online and offline, and opens the page where the user can resolve it', async () => {
  await write(1)
  await drainOutbox({ send: () => Promise.reject(new ApiError('已被修改', 409)) })
  render(<GlobalOfflineIndicator />)
  fireEvent.click(screen.getByRole('button', { name: '1 条改动与云端冲突，点击查看并处理' }))
  expect(location.pathname).toBe('/profile/storage')
})

test('changes that could not be synced are shown too, also after a restart of the app', async () => {
  await write(1)
  await db.outbox.toCollection().modify({ status: 'dead' })
  await updatePendingCount()
  render(<GlobalOfflineIndicator />)
  expect(text()).toBe('1 条改动未能同步，点击查看并处理')
})

test('on a phone the strip of a page replaces the global one while the page is shown', () => {
  setLink('offline')
  const page = (active: boolean) => (
    <>
      <PageActivityProvider active={active}>
        <PageOfflineIndicator />
      </PageActivityProvider>
      <GlobalOfflineIndicator />
    </>
  )
  const resize = (width: number) =>
    act(() => {
      vi.stubGlobal('innerWidth', width)
      window.dispatchEvent(new Event('resize'))
    })
  const { rerender } = render(page(true))
  const global = () => screen.queryByTestId('offline-indicator')
  resize(767)
  expect(global()).toBeNull()
  resize(768)
  expect(global()).not.toBeNull()
  resize(767)
  rerender(page(false))
  expect(global()).not.toBeNull()
})
