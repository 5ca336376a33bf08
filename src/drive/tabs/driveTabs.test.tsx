import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { listPendingOutbox } from '@/localdata/outbox/outbox'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { driveApi, webPageItem, type DriveItem } from '@/services/driveApi'
import { getCachedDriveItem } from '@/services/driveCache'
import { WebPageApi } from '@/services/WebPageApi'
import { createTestServer } from '../../../server/testServer'
import { useDriveDownloadMany } from '../files/useDriveDownloadMany'
import { useShareFiles } from '../files/useShareFiles'
import { renameWebPage, sendWebPageEdit } from '../webpages/webPageEdits'
import { webPageSpace } from '../webpages/webPageSpace'
import { AllTab } from './AllTab'
import { AudioTab } from './AudioTab'
import { driveSpace } from './driveSpace'
import { WebPageTab } from './WebPageTab'

const server = createTestServer()

beforeEach(async () => {
  await signInTo(server)
  await clearAllData()
  await invalidateLocalFirst(['drive'])
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

async function upload(filename: string): Promise<string> {
  const form = new FormData()
  form.append('file', new File(['海'], filename, { type: 'audio/wav' }))
  return (await apiClient.post<{ id: string }>('/upload/audio', form)).id
}
async function uploadPage(name = '行程'): Promise<void> {
  const form = new FormData()
  form.append('file', new File(['<p>海</p>'], `${name}.html`, { type: 'text/html' }))
  await apiClient.post('/upload/file', form)
}
/** The props that the page passes to each tab. */
const page = { space: driveSpace, folderId: null, scrollContainer: null, summarySlot: document.body }
const openTab = () => render(<AudioTab {...page} />)
const choose = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

test('if one of three deletions fails, that file stays in the list', async () => {
  const success = vi.spyOn(toast, 'success')
  const [first] = [await upload('一.wav'), await upload('二.wav'), await upload('三.wav')]
  openTab()
  await screen.findByText('三.wav')
  choose('三.wav 选择')
  choose('全选')
  choose('删除')
  screen.getByText('确定删除选中的 3 个音频吗？删除后将移入回收站，可在回收站中恢复。')
  server.fail({ path: `/upload/${first}`, status: 500 })
  fireEvent.submit(screen.getByRole('alertdialog').querySelector('form')!)
  await waitFor(() => expect(success).toHaveBeenCalledWith('已将 2 项移入回收站，1 项失败'))
  await waitFor(() => expect(screen.queryByText('三.wav')).toBeNull())
  screen.getByText('一.wav')
  screen.getByText('共 1 个音频')
})

test('a tab that already shows its folders says that its files are still loading', async () => {
  const folder = await driveApi.createFolder('夏天')
  render(<AudioTab {...page} folders={[folder]} />)
  screen.getByText('夏天')
  screen.getByText('加载中...')
  await screen.findByText('已加载全部')
})

test('a page that could not be moved into the private space stays in the list, selected for another try', async () => {
  const error = vi.spyOn(toast, 'error')
  await uploadPage()
  const [{ token } = { token: '' }] = await WebPageApi.list()
  render(<WebPageTab {...page} />)
  await screen.findByText('行程')
  choose('行程 选择')
  server.fail({ path: `/pages/${token}/privacy`, status: 409 })
  choose('加入隐私')
  // Until the server has responded, the page can't be deleted, for example.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '删除' }).disabled).toBe(true)
  await waitFor(() => expect(error).toHaveBeenCalledWith('加入隐私空间失败，请重试'))
  screen.getByRole('button', { name: '行程 选择', pressed: true })
})

test('deleting a file that another device has already deleted succeeds', async () => {
  const success = vi.spyOn(toast, 'success')
  const id = await upload('一.wav')
  openTab()
  await screen.findByText('一.wav')
  await apiClient.delete(`/upload/${id}`)
  choose('一.wav 选择')
  choose('删除')
  fireEvent.submit(screen.getByRole('alertdialog').querySelector('form')!)
  await waitFor(() => expect(success).toHaveBeenCalledWith('已移入回收站'))
  await waitFor(() => expect(screen.queryByText('一.wav')).toBeNull())
})

test('offline, a list that was opened before is shown, and another one says that it is not cached', async () => {
  await upload('一.wav')
  const visit = openTab()
  await screen.findByText('一.wav')
  visit.unmount()
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  openTab()
  await screen.findByText('一.wav')
  render(<AudioTab {...page} folderId="other" />)
  await screen.findByText('网络不可用，且该列表还没有缓存')
})

test('an APK file is not shared, and a retry does not resend what the group already has', async () => {
  const error = vi.spyOn(toast, 'error')
  const { id: groupId } = await apiClient.post<{ id: string }>('/groups', { name: '家里', type: 'free' })
  const ids = [await upload('一.wav'), await upload('二.wav')]
  const fileOf = (id: string, filename: string) => ({ id, filename, category: 'audio' }) as DriveItem
  const files = ['一.wav', '二.wav'].map((filename, at) => fileOf(ids[at]!, filename))
  const onShared = vi.fn()
  const { result } = renderHook(() => useShareFiles(driveSpace, onShared))
  act(() => result.current.openShare([...files, fileOf('x', '装.APK')]))
  expect(error).toHaveBeenCalledWith('安装包不支持分享')
  render(result.current.shareSheet)
  choose(/^分享到群组/)
  fireEvent.click(await screen.findByRole('radio', { name: /家里/ }))
  server.fail({ path: `/groups/${groupId}/messages`, status: 400, times: 1 })
  choose('确认分享')
  await waitFor(() => expect(error).toHaveBeenCalledWith(expect.stringMatching(/^1 项分享失败/)))
  choose('确认分享')
  const sent = async () =>
    (await apiClient.get<{ messages: object[] }>(`/groups/${groupId}/messages`)).messages.filter(
      (message) => 'audio' in message && message.audio,
    )
  await waitFor(async () => expect(await sent()).toHaveLength(2))
})

test('files of the same name are saved under different names, and failures are counted', async () => {
  const warning = vi.spyOn(toast, 'warning')
  const names: string[] = []
  const save = async ({ id }: { id: string }, filename: string) => {
    if (id === '3') throw new Error('HTTP 500')
    names.push(filename)
    return 'documents' as const
  }
  const { result } = renderHook(() => useDriveDownloadMany({ save }))
  const items = ['信/1.pdf', '信:1.pdf', '坏.pdf', '信_1.pdf'].map((filename, at) => ({ id: String(at + 1), filename }))
  act(() => result.current.downloadMany(items))
  await waitFor(() =>
    expect(warning).toHaveBeenCalledWith('已保存 3 个，1 个失败', { description: '未下载：「坏.pdf」' }),
  )
  expect(names).toEqual(['信/1.pdf', '信:1 (2).pdf', '信_1 (3).pdf'])
})

test('if the second of three web pages fails to download, the third is not requested and both stay selected', async () => {
  const error = vi.spyOn(toast, 'error')
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue(undefined)
  for (const name of ['一', '二', '三']) await uploadPage(name)
  const [, second] = await driveApi.listWebPages(null)
  render(<WebPageTab {...page} />)
  await screen.findByText('三')
  choose('三 选择')
  choose('全选')
  server.fail({ path: `/pages/${second!.token}`, status: 500 })
  choose('下载')
  await waitFor(() => expect(error).toHaveBeenCalledWith('下载失败，请重试'))
  expect(saved).toHaveBeenCalledTimes(1)
  screen.getByText('2', { selector: 'b' })
  expect(screen.getByRole('button', { name: '三 选择' })).toBeTruthy()
})

test('"全选" among all files skips web pages, because the API calls for files do not know their ids', async () => {
  await upload('一.wav')
  await uploadPage()
  render(<AllTab {...page} />)
  await screen.findByText('行程')
  expect(screen.queryByRole('button', { name: '行程 选择' })).toBeNull()
  choose('一.wav 选择')
  expect(screen.getByRole('button', { name: '取消全选' })).toBeTruthy()
  screen.getByText('1', { selector: 'b' })
})

test('40 web pages are loaded with one request', async () => {
  const asked = vi.fn()
  const pages = Array.from({ length: 40 }, (_, at) => ({
    id: `${at}`,
    token: `${at}`,
    title: `页 ${at}`,
    createdAt: '',
  }))
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    if (!/\/pages\?/.test(url)) return server.fetch(url, init)
    asked()
    return Promise.resolve(Response.json(pages))
  })
  render(<WebPageTab {...page} />)
  await screen.findByText('页 39')
  expect(asked).toHaveBeenCalledTimes(1)
})

test('a title queued offline does not overwrite a newer one', async () => {
  await uploadPage()
  const titles = async () => (await driveApi.listWebPages(null)).map(({ title }) => title)
  const page = webPageItem((await driveApi.listWebPages(null))[0]!)
  const link = vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  expect(await renameWebPage(page, '旧')).toMatch('离线')
  expect(await titles()).toEqual(['旧'])
  link.mockRestore()
  expect(await renameWebPage(page, '新')).toBe('已重命名')
  for (const item of await listPendingOutbox()) await sendWebPageEdit(item)
  await clearAllData()
  expect(await titles()).toEqual(['新'])
})

test('a page that has become private is removed from all caches', async () => {
  await uploadPage()
  const page = webPageItem((await driveApi.listWebPages(null))[0]!)
  await vi.waitFor(async () => expect(await getCachedDriveItem(page.id)).not.toBeNull())
  expect(await webPageSpace(driveSpace).switchPrivacy!([page])).toEqual([page.id])
  // During the session, the cache hides private pages even if they are still stored. So this ends the session first.
  clearAtSessionEnd('traces')
  expect(await getCachedDriveItem(page.id)).toBeNull()
})

test('the screenshot of a page is added to the cached lists, so it is created only once', async () => {
  await uploadPage()
  render(<WebPageTab {...page} />)
  await screen.findByText('行程')
  const { token } = (await driveApi.listWebPages(null))[0]!
  const { screenshotUrl } = await WebPageApi.uploadScreenshot(token, new Blob(['x']))
  await waitFor(() => expect(document.querySelector('img')).not.toBeNull())
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  expect(await driveApi.listWebPages(null)).toMatchObject([{ screenshotUrl }])
})
