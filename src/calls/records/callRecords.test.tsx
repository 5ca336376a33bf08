import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { AiApi, type CallRecord } from '@/services/AiApi'
import { CallCard } from './CallCard'
import { formatCallDuration, formatCallStartTime } from './callTimes'
import { useCallRecordRefresh } from './useCallRecordRefresh'

const pending = { id: 'c', durationSec: 185, transcript: [], summaryStatus: 'pending', createdAt: '' } as CallRecord

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('the start of a call is its end minus its length', () => {
  const end = new Date(2025, 2, 7, 10).toISOString()
  expect(formatCallStartTime(end, 185)).toBe('2025年3月7日 09:56:55')
  expect([formatCallStartTime('', 1), formatCallDuration(185)]).toEqual(['', '3分05秒'])
})

test('the summary and then the recording are polled, but not forever', async () => {
  const saved = vi.fn()
  window.addEventListener('chat-call-record-saved', saved)
  const ask = vi.spyOn(AiApi, 'getCallRecord').mockResolvedValue(pending)
  const { result } = renderHook(() => useCallRecordRefresh(pending, { audioSelfHeal: true }))
  await act(async () => vi.advanceTimersByTimeAsync(10_000))
  expect(result.current.summaryStatus).toBe('pending')
  ask.mockResolvedValue({ ...pending, summaryStatus: 'done', summary: '清明回家' })
  await act(async () => vi.advanceTimersByTimeAsync(5_000))
  expect([result.current.summary, saved.mock.calls.length]).toEqual(['清明回家', 1])
  ask.mockClear()
  for (let poll = 0; poll < 20; poll += 1) await act(async () => vi.advanceTimersByTimeAsync(5_000))
  expect([ask.mock.calls.length, saved.mock.calls.length]).toEqual([6, 1])
})

test('a recording whose URL has expired gets a new one, with a single request', async () => {
  const done = { ...pending, summaryStatus: 'done', audioUrl: 'https://a/b?Expires=1' }
  const audioUrl = 'https://a/b?Expires=9999999999'
  const ask = vi
    .spyOn(AiApi, 'getCallRecord')
    .mockClear()
    .mockResolvedValue({ ...done, audioUrl })
  const { result } = renderHook(() => useCallRecordRefresh(done, { audioSelfHeal: true }))
  for (const wait of [0, 20_000]) await act(async () => vi.advanceTimersByTimeAsync(wait))
  expect([result.current.audioUrl, ask.mock.calls.length]).toEqual([audioUrl, 1])
})

test('a deleted recording disappears from a card that has loaded its URL before', async () => {
  const done = { ...pending, summaryStatus: 'done', updatedAt: '2026-03-05T09:00:00.000Z' }
  const ask = vi.spyOn(AiApi, 'getCallRecord').mockResolvedValue({ ...done, audioUrl: 'https://a/b' })
  const { result, rerender } = renderHook((card: CallRecord) => useCallRecordRefresh(card, { audioSelfHeal: true }), {
    initialProps: done,
  })
  await act(async () => vi.advanceTimersByTimeAsync(0))
  expect(result.current.audioUrl).toBe('https://a/b')
  const changed = { ...done, updatedAt: '2026-03-05T09:01:00.000Z' }
  ask.mockResolvedValue(changed)
  rerender(changed)
  await act(async () => vi.advanceTimersByTimeAsync(60_000))
  expect(result.current.audioUrl).toBeUndefined()
})

test('outside the chat, a finished call sends no requests', async () => {
  const ask = vi.spyOn(AiApi, 'getCallRecord').mockClear()
  renderHook(() => useCallRecordRefresh({ ...pending, summaryStatus: 'done' }, { audioSelfHeal: false }))
  await act(async () => vi.advanceTimersByTimeAsync(60_000))
  expect(ask).not.toHaveBeenCalled()
})

test('a call in which nothing was said can still be opened', () => {
  render(<CallCard card={{ type: 'call', id: 'c', durationSec: 5, summaryStatus: 'done', summary: '' } as never} />)
  expect(screen.queryByText('通话总结')).toBeNull()
  fireEvent.click(screen.getByRole('button'))
  screen.getByText('0分05秒 · 0 轮对话')
})
