/*
 * Checks how useDailyDigest tells a failed load from a missing digest, and how it gets from the
 * latest digest to a URL with a date. Only the API methods get canned answers, so what one visit
 * caches can reach the next.
 */
import { renderHook, waitFor } from '@testing-library/react'
import { ApiError } from '@/core/http/ApiError'
import { appRouter } from '@/core/navigation/appRouter'
import { writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { DailyDigestApi } from '@/services/DailyDigestApi'
import { useDailyDigest } from './useDailyDigest'

test('a digest created meanwhile is shown on the next visit, and a failed request does not count as "no digest"', async () => {
  vi.spyOn(DailyDigestApi, 'list').mockResolvedValue([])
  // `fetchDigest` rethrows this error because it isn't a 404, so `digest` stays undefined, and
  // `hasFailed` reports that.
  const ask = vi.spyOn(DailyDigestApi, 'getByDate').mockRejectedValueOnce(new Error('HTTP 502'))
  const visit = () => renderHook(() => useDailyDigest('2026-03-05'))
  const failed = visit()
  await waitFor(() => expect(failed.result.current.hasFailed).toBe(true))
  failed.unmount()

  // A 404 becomes null instead: the server has answered, and there is no digest.
  ask.mockRejectedValueOnce(new ApiError('没有', 404))
  const early = visit()
  await waitFor(() => expect(early.result.current.digest).toBeNull())
  expect(early.result.current.hasFailed).toBe(false)
  early.unmount()

  ask.mockResolvedValue({ date: '2026-03-05', status: 'ready' })
  const later = visit()
  await waitFor(() => expect(later.result.current.digest?.status).toBe('ready'))
})

test('the latest digest stays on the screen when its date is added to the URL', async () => {
  vi.spyOn(DailyDigestApi, 'list').mockResolvedValue([])
  vi.spyOn(DailyDigestApi, 'latest').mockResolvedValue({ date: '2026-03-06', status: 'ready' })
  // Never settles, so the digest expected below can't come from the request by date.
  vi.spyOn(DailyDigestApi, 'getByDate').mockReturnValue(new Promise(() => undefined))
  const { result, rerender } = renderHook((date: string | null) => useDailyDigest(date), { initialProps: null })
  await waitFor(() => expect(result.current.digest?.status).toBe('ready'))
  rerender('2026-03-06' as unknown as null)
  // Checked right after the rerender, without `waitFor`, because a short loading state would
  // otherwise go unnoticed.
  expect(result.current).toMatchObject({ isLoading: false, digest: { date: '2026-03-06' } })
})

test("the page of the latest digest doesn't stay at yesterday's cached one", async () => {
  vi.spyOn(DailyDigestApi, 'list').mockResolvedValue([])
  // 'latest' is the key that the hook uses when it gets no date.
  await writeQueryCache(['daily-digest', 'detail', { date: 'latest' }], { date: '2026-03-07', status: 'ready' })
  vi.spyOn(DailyDigestApi, 'latest').mockResolvedValue({ date: '2026-03-08', status: 'ready' })
  const open = vi.spyOn(appRouter, 'replace')
  renderHook(() => useDailyDigest(null))
  await waitFor(() => expect(open).toHaveBeenCalled())
  // A single call shows that the cached digest of 03-07 didn't change the URL before the one of
  // 03-08 arrived.
  expect(open).toHaveBeenCalledExactlyOnceWith('/daily-digest?date=2026-03-08')
})
