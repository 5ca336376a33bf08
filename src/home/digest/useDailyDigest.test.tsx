import { renderHook, waitFor } from '@testing-library/react'
import { DailyDigestApi } from '@/services/DailyDigestApi'
import { useDailyDigest } from './useDailyDigest'

test('a pick that was made meanwhile is there on the next visit; a failed question is no answer', async () => {
  vi.spyOn(DailyDigestApi, 'list').mockResolvedValue([])
  const ask = vi.spyOn(DailyDigestApi, 'getByDate').mockRejectedValueOnce(new Error('HTTP 502'))
  const visit = () => renderHook(() => useDailyDigest('2026-03-05'))
  const failed = visit()
  await waitFor(() => expect(failed.result.current.hasFailed).toBe(true))
  failed.unmount()

  ask.mockResolvedValue(null)
  const early = visit()
  await waitFor(() => expect(early.result.current.digest).toBeNull())
  expect(early.result.current.hasFailed).toBe(false)
  early.unmount()

  ask.mockResolvedValue({ date: '2026-03-05', status: 'ready' })
  const later = visit()
  await waitFor(() => expect(later.result.current.digest?.status).toBe('ready'))
})
