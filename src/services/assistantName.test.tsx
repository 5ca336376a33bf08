import { act, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'

test('the assistant’s name survives a failed request, is loaded again later, and is deleted with the session', async () => {
  appLogger.enableConsoleLog = false
  localStorage.setItem('velmorine:assistant-name', '小满')
  const answer = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const { UsersApi } = await import('./UsersApi')
  vi.spyOn(UsersApi, 'getAssistantSettings').mockImplementation(answer)
  const { useAssistantName } = await import('./assistantName')
  const { result } = renderHook(useAssistantName)
  await waitFor(() => expect(answer).toHaveBeenCalledOnce())
  await new Promise((resolve) => setTimeout(resolve))
  expect(result.current).toBe('小满')

  answer.mockResolvedValue({ name: '立夏' })
  networkStatusMonitor['changeLink'](false)
  expect(answer).toHaveBeenCalledOnce()
  networkStatusMonitor['changeLink'](true)
  await waitFor(() => expect(result.current).toBe('立夏'))
  expect(localStorage.getItem('velmorine:assistant-name')).toBe('立夏')

  answer.mockResolvedValue({ name: '小寒' })
  document.dispatchEvent(new Event('visibilitychange'))
  await waitFor(() => expect(result.current).toBe('小寒'))

  clearAtSessionEnd('traces')
  await waitFor(() => expect(result.current).toBe('岚汐管家'))
  expect(localStorage.getItem('velmorine:assistant-name')).toBeNull()
})

test('a late response does not overwrite a name that the user has set meanwhile', async () => {
  let tell: (settings: object) => void
  const { UsersApi } = await import('./UsersApi')
  vi.spyOn(UsersApi, 'getAssistantSettings').mockReturnValue(new Promise((resolve) => (tell = resolve)))
  const { setAssistantName, useAssistantName } = await import('./assistantName')
  const { result } = renderHook(useAssistantName)
  act(() => setAssistantName('阿蓝'))
  await act(async () => tell({ name: '小汐' }))
  expect(result.current).toBe('阿蓝')
})
