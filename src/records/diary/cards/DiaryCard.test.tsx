import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { DiariesApi } from '@/services/DiariesApi'
import { createTestServer } from '../../../../server/testServer'
import { DIARIES } from '../list/diaryCaches'
import { useDeletedDiariesStore } from './deletedDiaries'
import { DiaryCard } from './DiaryCard'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
  await signInTo(server)
})
afterEach(() => server.dispose())

test('the card of a deleted diary says so when it is tapped, and can be opened again once the diary is restored', async () => {
  const { id } = await DiariesApi.create({ content: '江边起雾', date: '2024-03-05' })
  render(<DiaryCard inChat card={{ type: 'diary', id, content: '江边起雾', date: '2024-03-05', time: '21:30' }} />)
  expect(screen.getByText('2024年3月5日 周二 · 21:30')).toBeTruthy()
  await apiClient.delete(`/diaries/${id}`)
  await clearAllData()
  fireEvent.click(screen.getByText('记忆 · 日记 — 查看完整日记'))
  expect(await screen.findByText('内容已删除')).toBeTruthy()
  expect(screen.queryByText('记忆 · 日记 — 查看完整日记')).toBeNull()

  await DiariesApi.restore(id)
  await act(() => DIARIES.fetchPage(1, 20))
  expect(screen.getByText('江边起雾')).toBeTruthy()
})

test('the card of a diary that was deleted on this device follows when another device restores it', async () => {
  const { id } = await DiariesApi.create({ content: '江边起雾', date: '2024-03-05' })
  await DiariesApi.delete(id)
  useDeletedDiariesStore.getState().markAsDeleted(id)
  const card = { type: 'diary', id, content: '江边起雾' } as const
  const { rerender } = render(<DiaryCard inChat card={{ ...card, deleted: true }} />)
  await apiClient.post(`/diaries/${id}/restore`)
  rerender(<DiaryCard inChat card={{ ...card, deleted: false }} />)
  expect(await screen.findByText('江边起雾')).toBeTruthy()
})

test('a card that can’t be opened offline shows an error and stays', async () => {
  const refuse = vi.spyOn(toast, 'error')
  networkStatusMonitor.holdOffline(true)
  render(<DiaryCard inChat card={{ type: 'diary', id: 'x', content: '江边起雾' }} />)
  fireEvent.click(screen.getByText('记忆 · 日记 — 查看完整日记'))
  await waitFor(() => expect(refuse).toHaveBeenCalledWith('暂时打不开，请检查网络后重试'))
  expect(screen.getByText('江边起雾')).toBeTruthy()
  networkStatusMonitor.holdOffline(false)
})

test.each([
  [{ content: ' ' }, '内容已删除'],
  [{ content: '海', date: '2025年3月2日' }, '2025年3月2日'],
  [{ content: '海', tags: ['星图洞察'] }, '星图 · 洞察 — 查看完整内容'],
  [{ content: '海', images: Array.from('1234567', (id) => ({ id, url: '' })) }, '+4'],
])('%j shows %s', (fields, text) => {
  render(<DiaryCard inChat card={{ type: 'diary', id: 'x', ...fields }} />)
  expect(screen.getByText(text)).toBeTruthy()
})
