/*
 * Runs the folder card and its sheet against an in-process test server that replaces `fetch`. One
 * test walks through three states in order: both folders exist, the inner one is deleted while the
 * sheet shows its parent, and finally the card's own folder is deleted. Each step relies on the
 * folders and the card state left by the step before.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { driveApi } from '@/services/driveApi'
import { createTestServer } from '../../../server/testServer.ts'
import { DirectoryCard } from './DirectoryCard'

test('the card of a deleted folder does not show other files under its name', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => server.fetch(url, init))
  const { token, user } = await server.signIn('13900000135')
  apiClient.setToken(token)
  const trip = await driveApi.createFolder('旅行', null)
  const tickets = await driveApi.createFolder('票据', trip.id)
  // A second folder at the top level. If the sheet ever fell back to the top level, this name
  // would appear.
  await driveApi.createFolder('工作', null)
  const card = { id: trip.id, name: '旅行', fileCount: 0, folderCount: 1, totalSize: 0 }
  const messages = server.world.records.table('messages')
  // The stored message holds the same card, so the end of the test can check that the server marks
  // it too.
  messages.insert(user.id, { source: 'chat', type: 'card', card: { type: 'directory', ...card } })

  const { unmount } = render(<DirectoryCard card={card as never} />)
  const open = () => fireEvent.click(screen.getByText('旅行'))
  open()
  fireEvent.click(await screen.findByText('票据'))
  expect(await screen.findByText('正在查看「票据」')).toBeTruthy()
  // Back closes the sheet instead of going up one folder.
  act(() => void runBackInterceptors())
  expect(screen.queryByText('正在查看「票据」')).toBeNull()

  open()
  // The row must be on screen before the deletion, so that the click below hits an entry that is
  // already outdated.
  const inner = await screen.findByText('票据')
  // Sent directly to the server and not through `driveApi`, so the client isn't told about the
  // deletion.
  await server.fetch(`/api/drive/folders/${tickets.id}`, {
    method: 'DELETE',
    headers: { Authorization: `Bearer ${token}` },
  })
  // Opening the deleted inner folder leads back to the card's folder, not to the top level.
  fireEvent.click(inner)
  expect(await screen.findByText('正在查看「旅行」')).toBeTruthy()
  act(() => void runBackInterceptors())

  await server.fetch(`/api/drive/folders/${trip.id}`, {
    method: 'DELETE',
    headers: { Authorization: `Bearer ${token}` },
  })
  // Now the card's own folder is gone, so the sheet calls `onGone` and the card changes to its
  // deleted form.
  open()
  expect(await screen.findByText('文件夹已删除')).toBeTruthy()
  expect(screen.queryByText('工作')).toBeNull()
  expect(messages.all(user.id)).toMatchObject([{ card: { deleted: true } }])
  unmount()
  server.dispose()
})
