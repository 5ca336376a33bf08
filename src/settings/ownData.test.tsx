import { fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { useDeletedDiariesStore } from '@/records/diary/cards/deletedDiaries'
import { DiariesApi } from '@/services/DiariesApi'
import { SyncEngine } from '@/sync/SyncEngine'
import { createTestServer } from '../../server/testServer'
import { ProfileSecurityPage } from './security/ProfileSecurityPage'
import { StorageManagementPage } from './storage/StorageManagementPage'
import { TrashPage } from './trash/TrashPage'
import { daysUntilExpiry } from './trash/trashTexts'

let server: ReturnType<typeof createTestServer>
let userId: string
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  await clearAllData()
  server = createTestServer()
  userId = (await signInTo(server)).id
})
afterEach(() => vi.restoreAllMocks())

test('clearing the cache keeps unsent data, and changes that were given up can be sent again', async () => {
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await DiariesApi.create({ content: '没有信号的山里', date: '2026-03-08' })
  await db.syncQueue.toCollection().modify({ dead: true, lastError: '坏了' })
  link.mockRestore()
  await fileStorageService.cacheMedia('https://example.com/a.jpg', new Blob(['…'], { type: 'image/jpeg' }))
  const waiting = await fileStorageService.saveFile(new Blob(['待上传'], { type: 'image/jpeg' }), 'image')
  await writeQueryCache(['goals', 'list'], ['…'])

  render(<StorageManagementPage />)
  await screen.findByText('有些修改还没保存到云端')
  press('清理缓存')
  await waitFor(async () => expect(await db.fileCache.toCollection().primaryKeys()).toEqual([waiting.id]))
  await waitFor(async () => expect(await readQueryCache(['goals', 'list'])).toBeNull())
  expect([await db.diaries.count(), await db.syncQueue.count()]).toEqual([1, 1])

  await waitFor(() => expect(screen.getByRole<HTMLButtonElement>('button', { name: '重新同步' }).disabled).toBe(false))
  press('重新同步')
  await waitFor(() => expect(server.records('diaries', userId)).toMatchObject([{ content: '没有信号的山里' }]))
  await waitFor(() => expect(screen.queryByText('有些修改还没保存到云端')).toBeNull())
})

test('a trash that could not be loaded is not shown as empty, and a restored diary is visible everywhere', async () => {
  const { id } = await DiariesApi.create({ content: '旧相册', date: '2026-03-08' })
  await DiariesApi.delete(id)
  useDeletedDiariesStore.getState().markAsDeleted(id)
  const lift = server.fail({ path: '/workout/trash', status: 500 })
  render(<TrashPage />)
  await screen.findByText('回收站加载失败')
  expect(screen.queryByText('回收站是空的')).toBeNull()
  lift()
  press('重试')
  await screen.findByText('1 篇日记')
  press('恢复')
  await screen.findByText('回收站是空的')
  expect(useDeletedDiariesStore.getState().deletedIds).toEqual([])
  expect((await DiariesApi.getPage(1, 20)).data).toMatchObject([{ content: '旧相册' }])
})

test('an item deleted offline appears in the open trash as soon as it is synced', async () => {
  const { id } = await DiariesApi.create({ content: '旧相册', date: '2026-03-08' })
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await DiariesApi.delete(id)
  render(<TrashPage />)
  await screen.findByText('回收站是空的')
  link.mockRestore()
  await SyncEngine.sync()
  await screen.findByText('1 篇日记')
})

test('restoring works although the response is lost, and an item restored elsewhere is not deleted', async () => {
  const { id } = await DiariesApi.create({ content: '旧相册', date: '2026-03-08' })
  await DiariesApi.delete(id)
  const complaint = vi.spyOn(toast, 'error')
  const { unmount } = render(<TrashPage />)
  await screen.findByText('1 篇日记')
  server.fail({ path: `/diaries/${id}/restore`, drop: true, applied: true, times: 1 })
  press('恢复')
  await screen.findByText('回收站是空的')
  expect(complaint).not.toHaveBeenCalled()
  unmount()

  await DiariesApi.delete(id)
  render(<TrashPage />)
  await screen.findByText('1 篇日记')
  await DiariesApi.restore(id)
  press('永久删除')
  press('删除')
  await screen.findByText('回收站是空的')
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  expect(server.records('diaries', userId)).toHaveLength(1)
})

test('if another device has deleted more items, the trash is only emptied after asking again', async () => {
  const [old, late] = [
    await DiariesApi.create({ content: '草稿', date: '2026-03-08' }),
    await DiariesApi.create({ content: '写给女儿的信', date: '2026-03-08' }),
  ]
  await DiariesApi.delete(old.id)
  const complaint = vi.spyOn(toast, 'error')
  render(<TrashPage />)
  await screen.findByText('1 篇日记')
  await apiClient.delete(`/diaries/${late.id}`)
  press('清空')
  const lift = server.fail({ path: '/goals/trash', status: 500 })
  press('删除')
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('什么都没有删除')))
  lift()
  await waitFor(() => press('删除'))
  await screen.findByText(/永久删除 2 个条目/)
  expect(server.records('diaries', userId)).toHaveLength(2)
  await waitFor(() => press('删除'))
  await waitFor(() => expect(server.records('diaries', userId)).toEqual([]))
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
})

test('files that are deleted with the whole trash also disappear from open chats', async () => {
  const form = new FormData()
  form.append('file', new File(['潮汐表'], '潮汐.txt'))
  const { id } = await apiClient.post<{ id: string }>('/upload/file', form)
  await apiClient.delete(`/upload/${id}`)
  const told = vi.fn()
  window.addEventListener('privacy:vault-changed', (event) => told((event as CustomEvent).detail), { once: true })
  render(<TrashPage />)
  await screen.findByText('1 个网盘文件')
  press('清空')
  press('删除')
  await waitFor(() => expect(told).toHaveBeenCalledWith({ fileIds: [id], privacy: false, isDeleted: true }))
})

test('an item that is being restored is not deleted when the trash is emptied', async () => {
  const entries = [
    await DiariesApi.create({ content: '写给女儿的信', date: '2026-03-08' }),
    await DiariesApi.create({ content: '草稿', date: '2026-03-08' }),
  ]
  for (const { id } of entries) await DiariesApi.delete(id)
  render(<TrashPage />)
  await screen.findByText('2 篇日记')
  server.fail({ path: `/diaries/${entries[0]!.id}/restore`, delay: 300 })
  const card = screen.getByText('写给女儿的信').closest('[data-slot=card]') as HTMLElement
  fireEvent.click(within(card).getByRole('button', { name: '恢复' }))
  press('清空')
  press('删除')
  await screen.findByText('回收站是空的')
  expect(server.records('diaries', userId)).toMatchObject([{ content: '写给女儿的信' }])
})

test('an item that could not be restored is only deleted after asking again', async () => {
  const { id } = await DiariesApi.create({ content: '写给女儿的信', date: '2026-03-08' })
  await DiariesApi.delete(id)
  const warning = vi.spyOn(toast, 'warning')
  render(<TrashPage />)
  await screen.findByText('1 篇日记')
  server.fail({ path: `/diaries/${id}/restore`, delay: 300, status: 500 })
  press('恢复')
  press('清空')
  press('删除')
  await waitFor(() => expect(warning).toHaveBeenCalled())
  expect(server.records('diaries', userId)).toHaveLength(1)
})

test.each([
  ['2026-03-31T12:00:00', 30],
  ['2026-03-02T00:00:00', 1],
  ['2026-02-20T00:00:00', 0],
  [undefined, 0],
])('an item deleted at %s has %i days left', (deletedAt, days) =>
  expect(daysUntilExpiry(deletedAt, new Date('2026-03-31T12:00:00').getTime())).toBe(days),
)

test('before signing out, unsent data is sent, or the user is told how much would be lost', async () => {
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await DiariesApi.create({ content: '没有信号的山里', date: '2026-03-08' })
  render(
    <AuthContext value={{ user: {} } as AuthContextValue}>
      <ProfileSecurityPage />
    </AuthContext>,
  )
  press('退出登录')
  await screen.findByText(/还有 1 条内容没能保存到云端/)
  press('取消')
  link.mockRestore()
  press('退出登录')
  await screen.findByText('确定要退出当前账号吗？')
  expect(server.records('diaries', userId)).toMatchObject([{ content: '没有信号的山里' }])
})
