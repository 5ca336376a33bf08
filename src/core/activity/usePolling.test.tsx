import { act, render } from '@testing-library/react'
import { PageActivityProvider } from './PageActivity'
import { usePolling } from './usePolling'

type Options = Parameters<typeof usePolling<number>>[0]

function Badge(options: Partial<Options> & Pick<Options, 'onPoll'>) {
  usePolling({ enabled: true, ...options })
  return null
}

const shared = { scopeKey: 'u1', resourceKey: 'badge' }
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
let onPoll: ReturnType<typeof vi.fn<Options['onPoll']>>

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  onPoll = vi.fn<Options['onPoll']>(async () => 1)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('ten subscribers with the same keys cause one request per interval, and none while the page is hidden', async () => {
  const onData = vi.fn()
  const readers = (active: boolean) => (
    <PageActivityProvider active={active}>
      {Array.from({ length: 10 }, (_, i) => (
        <Badge key={i} {...shared} onPoll={onPoll} onData={onData} intervalMs={i ? 15_000 : 5_000} />
      ))}
    </PageActivityProvider>
  )
  const { rerender } = render(readers(true))
  await pass(0)
  expect([onPoll.mock.calls.length, onData.mock.calls.length]).toEqual([1, 10])
  await pass(10_000)
  expect(onPoll).toHaveBeenCalledTimes(3)
  rerender(readers(false))
  await pass(60_000)
  expect(onPoll).toHaveBeenCalledTimes(3)
  rerender(readers(true))
  await pass(0)
  expect(onPoll).toHaveBeenCalledTimes(4)
})

test('without `onData` callers do not share requests, and a new interval does not poll at once', async () => {
  const callers = (intervalMs: number) =>
    ['a', 'b'].map((key) => (
      <Badge key={key} {...shared} onPoll={onPoll} intervalMs={intervalMs} pollImmediately={false} />
    ))
  const { rerender } = render(callers(15_000))
  await pass(14_000)
  expect(onPoll).not.toHaveBeenCalled()
  await pass(1_000)
  expect(onPoll).toHaveBeenCalledTimes(2)
  rerender(callers(30_000))
  await pass(29_000)
  expect(onPoll).toHaveBeenCalledTimes(2)
  await pass(1_000)
  expect(onPoll).toHaveBeenCalledTimes(4)
})

test('failures make the interval longer until a request succeeds', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  onPoll.mockRejectedValueOnce(new Error()).mockRejectedValueOnce(new Error())
  const start = Date.now()
  const times: number[] = []
  render(
    <Badge
      onPoll={(signal) => {
        times.push(Date.now() - start)
        return onPoll(signal)
      }}
    />,
  )
  await pass(106_000)
  expect(times).toEqual([0, 30_000, 90_000, 105_000])
})

test('a response that arrives after the last subscriber has left is dropped', async () => {
  let answer: (data: number) => void = () => undefined
  const onData = vi.fn()
  onPoll.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { unmount } = render(<Badge {...shared} onPoll={onPoll} onData={onData} />)
  await pass(0)
  unmount()
  expect(onPoll.mock.calls[0]![0].aborted).toBe(true)
  answer(1)
  await pass(60_000)
  expect([onData.mock.calls.length, onPoll.mock.calls.length]).toEqual([0, 1])
})
