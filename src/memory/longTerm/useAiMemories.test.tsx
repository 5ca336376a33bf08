import { EditorView } from '@codemirror/view'
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { memoriesApi } from '@/services/memoriesApi'
import { createTestServer } from '../../../server/testServer'
import { AiMemoryEditorSheet } from './AiMemoryEditorSheet'
import { useAiMemories } from './useAiMemories'

test('a memory that is added before the list has loaded does not replace the others', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  apiClient.setToken((await server.signIn()).token)
  await apiClient.post('/ai/memories', { content: '不吃香菜' })
  server.fail({ path: '/ai/memories', method: 'GET', delay: 200, times: 1 })
  const { result } = renderHook(useAiMemories)
  await act(() => memoriesApi.create({ content: '喜欢海', kind: 'preference', pinned: true }))
  await waitFor(() =>
    expect(result.current.items?.map(({ content }) => content).sort()).toEqual(['不吃香菜', '喜欢海']),
  )
})

test('a pane that is opened by swiping while offline shows that loading has failed', async () => {
  appLogger.enableConsoleLog = false
  await signInTo(createTestServer())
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

test('a memory whose response was lost is stored once, with the text that was corrected afterwards', async () => {
  const server = createTestServer()
  const { id } = await signInTo(server)
  const onClose = vi.fn()
  // On a phone, the sheet doesn't focus the text editor. With focus, the editor throws errors in the simulated DOM of
  // the tests.
  vi.stubGlobal('innerWidth', 390)
  render(<AiMemoryEditorSheet onClose={onClose} />)
  const write = (text: string) => {
    const paper = EditorView.findFromDOM(screen.getByRole('textbox'))!
    act(() => paper.dispatch({ changes: { from: 0, to: paper.state.doc.length, insert: text } }))
  }
  const save = async () => fireEvent.click(await screen.findByRole('button', { name: '保存' }))
  server.fail({ path: '/ai/memories', method: 'POST', drop: true, applied: true, times: 2 })
  write('不吃香草')
  await save()
  await waitFor(() => expect(server.records('memories', id)).toHaveLength(1))
  expect(onClose).not.toHaveBeenCalled()
  write('不吃香菜')
  await save()
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect(server.records('memories', id)).toMatchObject([{ content: '不吃香菜' }])
})
