import { act, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { driveApi } from '@/services/driveApi'
import { createTestServer } from '../../../server/testServer.ts'
import { DriveFolderSheet } from './DriveFolderSheet'

test('a folder that was deleted meanwhile leads to the top of the drive', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => server.fetch(url, init))
  apiClient.setToken((await server.signIn('13900000135')).token)
  const trip = await driveApi.createFolder('旅行', null)
  await driveApi.createFolder('票据', null)
  const onClose = vi.fn()
  const view = () => render(<DriveFolderSheet folderId={trip.id} title="旅行" onClose={onClose} />)
  const { unmount } = view()
  expect(await screen.findByText('正在查看「旅行」')).toBeTruthy()
  // Back closes the sheet; it doesn't climb.
  act(() => void runBackInterceptors())
  expect(onClose).toHaveBeenCalledTimes(1)
  unmount()

  await driveApi.deleteFolder(trip.id)
  view()
  expect(await screen.findByText('票据')).toBeTruthy()
  expect(screen.getByText('浏览目录内容，点击文件即可查看')).toBeTruthy()
  server.dispose()
})
