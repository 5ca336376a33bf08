import { act, fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { exportApi } from './exportApi'
import { ExportPage } from './ExportPage'

test('the selection survives a short connection loss, and an earlier export is only shown in the list', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  await signInTo(server)
  const page = render(<ExportPage />)
  const chat = () => screen.getByRole('checkbox', { name: /聊天/ })
  fireEvent.click(chat())
  act(() => networkStatusMonitor.holdOffline(true))
  await screen.findByText('导出数据需要联网')
  act(() => networkStatusMonitor.holdOffline(false))
  expect(chat().getAttribute('aria-checked')).toBe('false')

  server.world.pace = 1
  fireEvent.click(screen.getByRole('button', { name: '开始导出' }))
  await screen.findByText('正在导出')
  page.unmount()
  render(<ExportPage />)
  fireEvent.click(screen.getByRole('button', { name: '导出记录' }))
  await screen.findByText('正在导出')
  fireEvent.click(screen.getByRole('button', { name: '关闭导出记录' }))
  expect(screen.getByRole('button', { name: '开始导出' })).toBeTruthy()
  expect(screen.queryByText('正在导出')).toBeNull()
  server.world.pace = 0
})

test('an older export that is still running is not mistaken for a new one whose request was lost', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  await signInTo(server)
  server.world.pace = 1
  const older = await exportApi.create({ types: ['todo'] })
  const post = { path: '/export', method: 'POST', times: 1, drop: true }
  server.fail(post)
  await expect(exportApi.create({ types: ['diary'] })).rejects.toThrow()
  server.fail({ ...post, applied: true })
  const { taskId } = await exportApi.create({ types: ['diary'] })
  expect(taskId).not.toBe(older.taskId)
  expect((await exportApi.getHistory()).map(({ id }) => id)).toContain(taskId)
  server.world.pace = 0
})
