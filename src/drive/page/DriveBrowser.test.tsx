import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { running } from '@/localdata/queryCache/markCacheStale'
import { deletePicture } from '@/media/viewer/pictureActions'
import { driveApi } from '@/services/driveApi'
import { createTestServer } from '../../../server/testServer'
import { useMemoryDrive } from '../place/memoryDrive'
import { DriveBrowser } from './DriveBrowser'
import { StorageUsageBar } from './StorageUsageBar'

const Drive = () => <DriveBrowser place={useMemoryDrive()} scrollContainer={null} />

const server = createTestServer()

beforeEach(async () => {
  await signInTo(server)
  await clearAllData()
  await invalidateLocalFirst(['drive'])
})
afterEach(() => vi.restoreAllMocks())

const openFolder = async (name: string) =>
  fireEvent.click(await screen.findByRole('button', { name: new RegExp(`^${name}.*(文件夹|文件)$`) }))
const place = () => screen.queryByRole('navigation', { name: '目录' })?.textContent ?? ''
const back = () => {
  let isTaken = false
  act(() => {
    isTaken = runBackInterceptors()
  })
  return isTaken
}

test('Back goes up one folder, and a folder deleted on another device leads to the top level', async () => {
  const summer = await driveApi.createFolder('夏天')
  const june = await driveApi.createFolder('六月', summer.id)
  render(<Drive />)
  await openFolder('夏天')
  await openFolder('六月')
  back() // while the folder is still loading
  await waitFor(() => expect(place()).toBe('我的网盘夏天'))
  await openFolder('六月')
  await waitFor(() => expect(place()).toBe('我的网盘夏天六月'))
  expect(back()).toBe(true)
  await waitFor(() => expect(place()).toBe('我的网盘夏天'))
  // Waits for running requests. If one ended after the deletion, the list would be updated, and the test could not
  // click the deleted folder.
  await waitFor(() => expect(running.size).toBe(0))

  await apiClient.delete(`/drive/folders/${june.id}`)
  await openFolder('六月')
  await waitFor(() => expect(place()).toBe(''))
  expect(back()).toBe(false)
})

test('a folder name that already exists is reported, and the typed name is kept', async () => {
  const error = vi.spyOn(toast, 'error')
  await driveApi.createFolder('夏天')
  render(<Drive />)
  fireEvent.click(screen.getByRole('button', { name: '新建文件夹' }))
  fireEvent.change(screen.getByLabelText('文件夹名称'), { target: { value: ' 夏天 ' } })
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  await waitFor(() =>
    expect(error).toHaveBeenCalledWith('创建失败，请重试', { description: '这里已经有同名的文件夹了' }),
  )
  fireEvent.change(screen.getByDisplayValue('夏天'), { target: { value: '秋天' } })
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  await screen.findByText('秋天')
})

test('the delete dialog of a folder stays open until the deletion has ended', async () => {
  const { id } = await driveApi.createFolder('夏天')
  render(<Drive />)
  fireEvent.click(await screen.findByRole('button', { name: /^夏天.*选择$/ }))
  fireEvent.click(await screen.findByRole('button', { name: '删除' }))
  server.fail({ path: `/drive/folders/${id}`, method: 'DELETE', delay: 100 })
  fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  expect(back()).toBe(true)
  screen.getByRole('alertdialog')
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  await screen.findByText('暂无文件')
})

test('a new folder whose response was lost is reported as created', async () => {
  const success = vi.spyOn(toast, 'success')
  render(<Drive />)
  fireEvent.click(screen.getByRole('button', { name: '新建文件夹' }))
  fireEvent.change(screen.getByLabelText('文件夹名称'), { target: { value: '冬天' } })
  server.fail({ path: '/drive/folders', method: 'POST', drop: true, applied: true, times: 1 })
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  await waitFor(() => expect(success).toHaveBeenCalledWith('文件夹已创建'))
  await screen.findByText('冬天')
})

test('a folder that can’t be loaded is not shown as empty', async () => {
  // All requests for folders fail until `mend` is called. If only the next one failed, it might be a late request of
  // the previous test.
  const mend = server.fail({ path: '/drive/folders', status: 500 })
  render(<Drive />)
  await screen.findByRole('button', { name: '重试' })
  mend()
  await waitFor(() => {
    // While a request is running, a click on 重试 sends no new one. So this waits until none is running.
    expect(running.size).toBe(0)
    screen.queryByRole('button', { name: '重试' })?.click()
    screen.getByText('暂无文件')
  })
})

test('the storage usage is updated as soon as a file is deleted permanently', async () => {
  const form = new FormData()
  form.append('file', new File([new Uint8Array(2 ** 20)], '海.png', { type: 'image/png' }))
  const { id } = await apiClient.post<{ id: string }>('/upload/image', form)
  const signedIn = { isAuthenticated: true } as AuthContextValue
  render(<StorageUsageBar />, { wrapper: ({ children }) => <AuthContext value={signedIn}>{children}</AuthContext> })
  await screen.findByText(/^1.0 MB/)
  await deletePicture(id, false)
  await screen.findByText(/^0 B/)
})
