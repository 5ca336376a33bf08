import { fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { ListStates } from './ListStates'

const refresh = vi.fn()
const whole = { data: undefined, isInitialLoading: false, isRefreshing: false, error: null, refresh }
const byPages = { items: [] as string[], loading: false, hasFailed: false, refresh }
const failure = new Error('断了')

afterEach(() => networkStatusMonitor.holdOffline(false))

const show = (query: Parameters<typeof ListStates<string>>[0]['query']) =>
  render(
    <ListStates query={query} failed="习惯加载失败" empty="还没有习惯">
      {(items) => items.join('、')}
    </ListStates>,
  ).container

test.each([
  ['a first load', { ...whole, isInitialLoading: true }, { ...byPages, loading: true }, ''],
  ['a failure', { ...whole, error: failure }, { ...byPages, hasFailed: true }, '习惯加载失败'],
  ['another try', { ...whole, error: failure, isRefreshing: true }, { ...byPages, hasFailed: true, loading: true }, ''],
  ['an empty list', { ...whole, data: [] }, byPages, '还没有习惯'],
  [
    'a list whose refresh failed',
    { ...whole, data: ['早起', '喝水'], error: failure },
    { ...byPages, items: ['早起', '喝水'], hasFailed: true },
    '早起、喝水',
  ],
])('%s', (_, query, pages, text) => {
  for (const each of [query, pages]) {
    const { textContent } = show(each)
    if (text) expect(textContent).toContain(text)
    else expect(textContent).toBe('')
  }
  expect(screen.queryAllByRole('status')).toHaveLength(text ? 0 : 2)
})

test('a failed list offers a retry, but not while offline', () => {
  networkStatusMonitor.holdOffline(true)
  expect(show(whole).textContent).toContain('暂无离线内容')
  expect(screen.queryByText('重试')).toBeNull()
  networkStatusMonitor.holdOffline(false)
  show({ ...whole, error: failure })
  fireEvent.click(screen.getByText('重试'))
  expect(refresh).toHaveBeenCalledWith({ force: true })
})
