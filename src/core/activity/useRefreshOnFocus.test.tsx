import { act, render } from '@testing-library/react'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { PageActivityProvider, usePageActivity, type PageActivity } from './PageActivity'
import { useRefreshOnFocus } from './useRefreshOnFocus'

test('a page refreshes when the user returns or the connection is back, and only once for several events', () => {
  vi.useFakeTimers({ now: 0, shouldAdvanceTime: false })
  const onRefresh = vi.fn()
  let activity: PageActivity | undefined
  function Notes() {
    useRefreshOnFocus({ active: true, onRefresh })
    activity = usePageActivity()
    return null
  }
  const tab = (active: boolean) => (
    <PageActivityProvider active={active}>
      <PageActivityProvider active kind="segment">
        <Notes />
      </PageActivityProvider>
    </PageActivityProvider>
  )
  const { rerender } = render(tab(true))
  expect(onRefresh).not.toHaveBeenCalled()

  rerender(tab(false))
  expect(activity).toMatchObject({ pageActive: false, segmentActive: true, visible: false })
  window.dispatchEvent(new Event('focus'))
  expect(onRefresh).not.toHaveBeenCalled()

  rerender(tab(true))
  vi.setSystemTime(500)
  window.dispatchEvent(new Event('focus'))
  expect(onRefresh).toHaveBeenCalledTimes(1)

  vi.setSystemTime(5000)
  const look = () => act(() => void document.dispatchEvent(new Event('visibilitychange')))
  const online = networkStatusMonitor.get()
  const link = vi.spyOn(networkStatusMonitor, 'get').mockReturnValue({ ...online, state: 'offline' })
  look()
  expect(activity).toMatchObject({ visible: true, canWork: false })
  link.mockReturnValue(online)
  look()
  expect(onRefresh).toHaveBeenCalledTimes(2)
  // The connection is lost and returns at once. This refreshes the page again, although it was refreshed a
  // moment ago.
  link.mockReturnValue({ ...online, state: 'offline' })
  look()
  link.mockRestore()
  look()
  expect(onRefresh).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})
