import { renderHook, waitFor } from '@testing-library/react'
import { ApiError } from '@/core/http/ApiError'
import { WebPageApi } from '@/services/WebPageApi'
import { useWebPage } from './useWebPage'

test.each([
  [404, '网页不存在或无权访问', false],
  [403, '网页不存在或无权访问', false],
  [503, '网页加载失败，请稍后重试', true],
])('a page that the server answers with %i is told as it is', async (status, error, isUnread) => {
  vi.spyOn(WebPageApi, 'getByToken').mockRejectedValue(new ApiError('…', status))
  const { result } = renderHook(() => useWebPage(`page-${status}`))
  await waitFor(() => expect(result.current).toMatchObject({ error, isUnread }))
})
