import { act, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { createTestServer } from '../../../server/testServer'
import { useAiMemories } from './useAiMemories'

test('a memory that is added before the others are there does not take their place', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  apiClient.setToken((await server.signIn()).token)
  await apiClient.post('/ai/memories', { content: '不吃香菜' })
  server.fail({ path: '/ai/memories', method: 'GET', delay: 200, times: 1 })
  const { result } = renderHook(useAiMemories)
  await act(() => result.current.create({ content: '喜欢海', kind: 'preference', pinned: true }))
  await waitFor(() =>
    expect(result.current.items?.map(({ content }) => content).sort()).toEqual(['不吃香菜', '喜欢海']),
  )
})

test('a pane that was drawn in by a finger says that it has no link', async () => {
  appLogger.enableConsoleLog = false
  networkStatusMonitor.holdOffline(true)
  let isOnView = false
  const wrapper = ({ children }: { children: ReactNode }) => (
    <PageActivityProvider active={isOnView} kind="segment">
      {children}
    </PageActivityProvider>
  )
  const { result, rerender } = renderHook(useAiMemories, { wrapper })
  isOnView = true
  rerender()
  await waitFor(() => expect(result.current.hasFailed).toBe(true))
  networkStatusMonitor.holdOffline(false)
})
