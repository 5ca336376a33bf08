import { act, render } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { PageVisitMarker } from './PageVisitMarker'
import { PageVisitProvider } from './PageVisitProvider'
import { PageVisitRecorder, type PageVisit, type SendVisits } from './PageVisitRecorder'

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  localStorage.setItem('token', 'mine')
})
afterEach(() => vi.useRealTimers())

test('230 visits made offline become the last 200, sent 25 at a time, 600 ms apart', async () => {
  const recorder = new PageVisitRecorder()
  for (let i = 0; i < 230; i++) recorder.record(`/${i}`)
  const start = Date.now()
  const sent: { at: number; keys: string[] }[] = []
  recorder.attach(async (visits) => {
    sent.push({ at: Date.now() - start, keys: visits.map(({ pageKey }) => pageKey) })
  })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent.map(({ at }) => at)).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((turn) => turn * 600))
  expect(sent.flatMap(({ keys }) => keys)).toEqual(Array.from({ length: 200 }, (_, i) => `/${i + 30}`))
})

test('a batch that failed or was aborted is sent later, and no visit is sent twice', async () => {
  const recorder = new PageVisitRecorder()
  const send = vi.fn<SendVisits>().mockRejectedValueOnce(new Error('offline'))
  const keysOf = (call: number) => send.mock.calls[call]![0].map(({ pageKey }) => pageKey)
  const detach = recorder.attach(send)
  recorder.record('/a')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(send).toHaveBeenCalledTimes(1)

  let accept = () => {}
  send.mockReturnValueOnce(new Promise((resolve) => (accept = resolve)))
  recorder.record('/b')
  await vi.advanceTimersByTimeAsync(600)
  recorder.record('/c')
  accept()
  await vi.advanceTimersByTimeAsync(600)
  expect([keysOf(1), keysOf(2)]).toEqual([['/a', '/b'], ['/c']])

  send.mockReturnValueOnce(new Promise(() => undefined))
  recorder.record('/d')
  await vi.advanceTimersByTimeAsync(600)
  detach()
  expect(send.mock.calls[3]![1].aborted).toBe(true)
  recorder.attach(send)
  await vi.advanceTimersByTimeAsync(600)
  expect(keysOf(4)).toEqual(['/d'])
})

test('each return to a page counts, coming back from the background does not, and no visit is sent for another user', async () => {
  const sent: string[] = []
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const { visits } = (await new Request(url, init).json()) as { visits: PageVisit[] }
    const token = new Headers(init.headers).get('authorization')
    sent.push(...visits.map(({ pageKey }) => `${token} ${pageKey}`))
    return new Response(null, { status: 204 })
  })
  const app = (pageKey: string | undefined, { user = 'a', token = 'mine', active = true } = {}) => (
    <PageVisitProvider userId={user} token={token}>
      <PageActivityProvider active={active}>
        <PageVisitMarker pageKey={pageKey} />
      </PageActivityProvider>
    </PageVisitProvider>
  )
  const hide = vi.spyOn(document, 'hidden', 'get')
  const setHidden = (hidden: boolean) => {
    hide.mockReturnValue(hidden)
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }

  const { rerender } = render(app('/'))
  // The user opens a page that records its visits itself, and comes back.
  rerender(app(undefined))
  rerender(app('/'))
  setHidden(true)
  setHidden(false)
  rerender(app('/', { active: false }))
  rerender(app('/'))
  await act(() => vi.advanceTimersByTimeAsync(600))
  expect(sent).toEqual(['Bearer mine /', 'Bearer mine /', 'Bearer mine /'])

  rerender(app('/drive'))
  localStorage.setItem('token', 'theirs')
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  rerender(app('/drive', { user: 'b', token: 'theirs' }))
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(sent.slice(3)).toEqual(['Bearer theirs /drive'])
})
