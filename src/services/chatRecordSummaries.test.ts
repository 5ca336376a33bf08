import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import {
  getCachedWechatRecordSummary,
  invalidateWechatRecordSummaries,
  requestWechatRecordSummary,
  subscribeWechatRecordSummaries,
} from './chatRecordSummaries'

const asked: string[][] = []
let answer = (fileIds: string[]): Response =>
  Response.json({ items: fileIds.map((fileId) => ({ fileId, status: 'ready', title: `记录 ${fileId}` })) })

beforeEach(() => {
  vi.useFakeTimers()
  asked.length = 0
  vi.stubGlobal('fetch', async (url: string) => {
    const fileIds = new URL(url).searchParams.get('fileIds')!.split(',')
    asked.push(fileIds)
    return answer(fileIds)
  })
})
afterEach(() => {
  clearAtSessionEnd('traces')
  vi.useRealTimers()
})
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('requests of many cards are batched, and repeated only after the summary has expired', async () => {
  const ids = Array.from({ length: 75 }, (_, place) => `f${place}`)
  ids.forEach(requestWechatRecordSummary)
  await wait(200)
  expect(asked.map(({ length }) => length)).toEqual([30, 30, 15])
  requestWechatRecordSummary('f0')
  await wait(100)
  expect(asked).toHaveLength(3)
  await wait(30_000)
  requestWechatRecordSummary('f0')
  await wait(100)
  expect(asked[3]).toEqual(['f0'])
})

test('a summary is read again after its import has ended, and a late response is dropped at the end of the session', async () => {
  requestWechatRecordSummary('a')
  await wait(100)
  const told = vi.fn()
  subscribeWechatRecordSummaries(told)
  invalidateWechatRecordSummaries(['a'])
  expect([told.mock.calls.length, getCachedWechatRecordSummary('a')]).toEqual([1, null])
  await wait(100)
  expect(getCachedWechatRecordSummary('a')?.title).toBe('记录 a')

  requestWechatRecordSummary('b')
  answer = (fileIds) => {
    clearAtSessionEnd('traces')
    return Response.json({ items: fileIds.map((fileId) => ({ fileId, status: 'ready' })) })
  }
  await wait(100)
  expect(getCachedWechatRecordSummary('b')).toBeNull()
})
