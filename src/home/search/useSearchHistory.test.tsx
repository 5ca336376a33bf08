import { act, renderHook, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { SearchApi, type SearchHistoryEntry } from '@/services/SearchApi'
import { useSearchHistory } from './useSearchHistory'

test('a search appears in the history before it is saved, and stays there if that fails', async () => {
  appLogger.enableConsoleLog = false
  const earlier = [{ id: '1', keyword: '山上' }]
  let answerFirst!: (entries: SearchHistoryEntry[]) => void
  vi.spyOn(SearchApi, 'getHistory')
    .mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
    .mockRejectedValue(new Error('HTTP 502'))
  let refuse!: (failure: Error) => void
  vi.spyOn(SearchApi, 'saveHistory').mockReturnValue(new Promise((_, reject) => (refuse = reject)))

  const { result } = renderHook(() => useSearchHistory())
  await waitFor(() => expect(SearchApi.getHistory).toHaveBeenCalledOnce())
  act(() => void result.current.saveToHistory('江边'))
  await waitFor(() => expect(result.current.history).toMatchObject([{ keyword: '江边' }]))
  await act(async () => answerFirst(earlier))
  await act(async () => refuse(new Error('HTTP 502')))
  await waitFor(() => expect(SearchApi.getHistory).toHaveBeenCalledTimes(2))
  expect(result.current.history).toMatchObject([{ keyword: '江边' }])
})
