import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { listQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { createTestServer } from '../../server/testServer'
import { driveApi } from './driveApi'
import { getCachedDriveItem, purgeDriveItemCache, withDriveListCache } from './driveCache'

const server = createTestServer()

beforeEach(async () => {
  await signInTo(server)
  await clearAllData()
  clearAtSessionEnd('traces')
})

afterEach(() => vi.restoreAllMocks())

async function upload(filename: string): Promise<string> {
  const form = new FormData()
  form.append('file', new File(['海'], filename))
  return (await apiClient.post<{ id: string }>('/upload/file', form)).id
}

test('files can be moved into a folder, and go to the trash together with it', async () => {
  const summer = await driveApi.createFolder('夏天')
  const june = await driveApi.createFolder('六月', summer.id)
  await driveApi.moveFiles([await upload('信.txt')], june.id)
  expect(await driveApi.listFolders(june.id)).toMatchObject({
    parentId: june.id,
    breadcrumb: [{ name: '夏天' }, { name: '六月' }],
  })
  await expect(driveApi.moveFolder(summer.id, june.id)).rejects.toThrow('不能移到自己里面')
  expect(await driveApi.deleteFolder(summer.id)).toEqual({ removedFiles: 1 })
  expect(await driveApi.getTrash()).toMatchObject([{ filename: '信.txt' }])
  expect((await driveApi.listFolders()).folders).toEqual([])
})

test('lists that were read before work offline, without files that have become private', async () => {
  const secret = await upload('秘密.txt')
  await upload('信.txt')
  await driveApi.listFiles()
  await vi.waitFor(async () => expect(await getCachedDriveItem(secret)).toMatchObject({ filename: '秘密.txt' }))
  // A phone may still report "offline" when the server can be reached again. Page 2 isn't cached, so it can only be
  // loaded if the app asks the server nevertheless.
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  expect((await driveApi.listFiles(2)).files).toEqual([])
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  expect((await driveApi.listFiles()).files).toHaveLength(2)
  await purgeDriveItemCache(secret)
  expect((await driveApi.listFiles()).files).toMatchObject([{ filename: '信.txt' }])
  expect(await getCachedDriveItem(secret)).toBeNull()
  await expect(driveApi.listFiles(3)).rejects.toThrow('网络不可用，且该内容还没有缓存')
})

test('open lists are read again after a cached list from before an upload has replaced a failed answer', async () => {
  const told = () =>
    new Promise<void>((resolve) => {
      const stop = subscribeLocalFirstInvalidation(() => resolve(stop()))
    })
  await upload('信.txt')
  await driveApi.listFiles()
  await vi.waitFor(async () => expect(await listQueryCacheNamespace('drive')).toHaveLength(2))
  await upload('回信.txt')
  recordsChanged('drive')
  await told()
  server.fail({ path: '/upload/files', method: 'GET', drop: true, times: 1 })
  expect((await driveApi.listFiles()).files).toHaveLength(1)
  await told()
  expect((await driveApi.listFiles()).files).toHaveLength(2)
})

test('files that become private at the same time are in no cached list, not even after a restart', async () => {
  const ids: string[] = []
  for (const name of ['一', '二', '三', '四', '五', '六']) ids.push(await upload(`${name}.txt`))
  await driveApi.listFiles()
  await driveApi.listFiles(1, 16, null)
  await vi.waitFor(async () => expect(await getCachedDriveItem(ids[0]!)).not.toBeNull())
  await Promise.all(ids.slice(0, 5).map(purgeDriveItemCache))
  clearAtSessionEnd('traces')
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  for (const place of [undefined, null])
    expect((await driveApi.listFiles(1, 16, place)).files).toMatchObject([{ filename: '六.txt' }])
  expect(await getCachedDriveItem(ids[0]!)).toBeNull()
})

test('the device keeps the 300 newest lists', async () => {
  for (let folderId = 1; folderId <= 302; folderId += 1)
    await withDriveListCache('webpages', { folderId }, async () => ({ folderId }))
  await vi.waitFor(async () => {
    const lists = (await listQueryCacheNamespace('drive')).map(({ payload }) => (payload as { data: object }).data)
    expect(lists).toHaveLength(300)
    expect(lists).toContainEqual({ folderId: 302 })
  })
})
