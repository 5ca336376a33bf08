import { apiClient } from '@/core/http/apiClient'
import { setGlobalErrorHandler } from '@/core/http/httpCore'
import { AiApi } from './AiApi'

test('opening a file also reports that the session has ended', async () => {
  const notice = vi.fn()
  setGlobalErrorHandler(notice)
  apiClient.setToken('t')
  vi.stubGlobal('fetch', async () => new Response('{"message":"请登录","code":"TOKEN_REVOKED"}', { status: 401 }))
  await expect(AiApi.getFileContent('a')).rejects.toThrow()
  expect(notice).toHaveBeenCalledWith(expect.objectContaining({ status: 401, code: 'TOKEN_REVOKED' }))
  setGlobalErrorHandler(null)
})
