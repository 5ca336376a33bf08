import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { PagedList, refreshCachedFirstPage, type PagedListConfig } from '@/localdata/queryCache/PagedList'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { deletePicture } from '@/media/viewer/pictureActions'
import { driveApi } from '@/services/driveApi'
import { getCachedDriveItem, getLatestCachedDriveList } from '@/services/driveCache'
import { createTestServer } from '../../../server/testServer'
import { albumImagesApi, sendAlbumImageEdit, type AlbumImage } from './albumImagesApi'

const server = createTestServer()
let userId = ''

beforeEach(async () => {
  userId = (await signInTo(server)).id
  await clearAllData()
  await invalidateLocalFirst(['album'])
})
afterEach(async () => {
  server.dispose()
  // Change notifications are sent with a delay. Wait for this one, or it would reload the lists of the next test.
  const told = new Promise<void>((resolve) => subscribeLocalFirstInvalidation(() => resolve()))
  recordsChanged('album')
  await told
  vi.restoreAllMocks()
})

async function upload(filename: string): Promise<string> {
  const form = new FormData()
  form.append('file', new File(['海'], filename, { type: 'image/png' }))
  return (await apiClient.post<{ id: string }>('/upload/image', form)).id
}

const goOffline = () => vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
const stored = () => server.records<{ locationName?: string; shotAt?: string }>('media', userId)

const ALBUM: PagedListConfig<AlbumImage> = {
  domain: 'album',
  op: 'list',
  pageSize: 2,
  getId: ({ id }) => id,
  fetchPage: async (page, pageSize) => {
    const { images, ...counts } = await albumImagesApi.listImages(page, pageSize)
    return { ...counts, items: images }
  },
}

const openAlbum = () => {
  const list = new PagedList(ALBUM)
  const states: ReturnType<typeof list.getState>[] = []
  return { list, states, close: list.subscribe(() => states.push(list.getState())) }
}
const names = (list: PagedList<AlbumImage>) => list.getState().items.map(({ filename }) => filename)

test('corrections made offline are queued as one, with the latest values', async () => {
  const id = await upload('海.png')
  const offline = goOffline()
  await albumImagesApi.updateImage(id, { locationName: '山', latitude: 36.1 })
  await expect(
    albumImagesApi.updateImage(id, { locationName: '海边', shotAt: '2026-03-05T08:07' }),
  ).resolves.toMatchObject({
    id,
    locationName: '海边',
    latitude: null,
  })
  offline.mockRestore()
  // The device is online again, but the earlier correction is still queued. This one has to join the queue: if it were
  // sent at once, the earlier one would overwrite it later.
  await albumImagesApi.updateImage(id, { locationName: '海滩', shotAt: null })
  const waiting = await db.outbox.toArray()
  expect(waiting).toHaveLength(1)
  // The server still has the old values; the list shows the queued ones.
  const shown = { locationName: '海滩', shotAt: null, latitude: 36.1 }
  expect((await albumImagesApi.listImages()).images).toMatchObject([shown])
  await sendAlbumImageEdit(waiting[0]!)
  expect(stored()).toMatchObject([shown])
})

test('a correction that the server refuses reaches the caller and is not queued', async () => {
  await expect(albumImagesApi.updateImage('unknown', { locationName: '山' })).rejects.toThrow('不存在')
  expect(await db.outbox.count()).toBe(0)
})

test('an album that was opened before also opens offline, with the corrections made there', async () => {
  const ids = [await upload('一.png'), await upload('二.png'), await upload('三.png')]
  const visit = openAlbum()
  await vi.waitFor(() => expect(names(visit.list)).toHaveLength(2))
  await visit.list.loadMore()
  expect(names(visit.list)).toEqual(['三.png', '二.png', '一.png'])
  visit.close()

  goOffline()
  await albumImagesApi.updateImage(ids[2]!, { locationName: '海边' })
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(list.getState().items[0]).toMatchObject({ locationName: '海边' }))
  await list.loadMore()
  expect(names(list)).toHaveLength(3)
  expect(list.getState().hasMore).toBe(false)
  close()
})

test('after a deletion the list reloads all pages that were shown', async () => {
  const [first] = [await upload('一.png'), await upload('二.png'), await upload('三.png'), await upload('四.png')]
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(names(list)).toHaveLength(2))
  await list.loadMore()
  await apiClient.delete(`/upload/${first}?hard=true`)
  await invalidateLocalFirst(['album'])
  await vi.waitFor(() => expect(names(list)).toEqual(['四.png', '三.png', '二.png']))
  close()
})

test('after a photo was deleted, album and drive still open offline, without that photo', async () => {
  const ids = [await upload('一.png'), await upload('二.png'), await upload('三.png')]
  const visit = openAlbum()
  await vi.waitFor(() => expect(names(visit.list)).toHaveLength(2))
  await visit.list.loadMore()
  visit.close()
  await driveApi.listImages()
  await vi.waitFor(async () => expect(await getLatestCachedDriveList('images')).toMatchObject({ total: 3 }))
  expect(await deletePicture(ids[1]!, false)).toBe(true)
  await vi.waitFor(async () => expect(await getCachedDriveItem(ids[1]!)).toBeNull())

  goOffline()
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await vi.waitFor(async () => {
    const { images, total } = await driveApi.listImages()
    expect([images.map(({ filename }) => filename), total]).toEqual([['三.png', '一.png'], 2])
  })
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(names(list)).toEqual(['三.png', '一.png']))
  close()
})

test('a list that fails to load reports it, and loads when it is refreshed', async () => {
  await upload('一.png')
  // All requests fail until `mend()`. If only the first one failed, the list might still load: the deletion in the
  // previous test can make it send a second request.
  const mend = server.fail({ path: '/images', status: 500 })
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(list.getState()).toMatchObject({ loading: false, hasFailed: true }))
  mend()
  void list.refresh()
  await vi.waitFor(() => expect(names(list)).toEqual(['一.png']))
  close()
})

test('the next page can be requested as soon as the previous one has arrived', async () => {
  for (const name of ['一.png', '二.png', '三.png', '四.png', '五.png']) await upload(name)
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(names(list)).toHaveLength(2))
  close()
  const leave = list.subscribe(() => {
    const state = list.getState()
    if (!state.loading && !state.loadingMore && state.hasMore) void list.loadMore()
  })
  await vi.waitFor(() => expect(names(list)).toHaveLength(5))
  leave()
})

test('a late refresh of the first page does not end the loading state of the next page', async () => {
  for (const name of ['一.png', '二.png', '三.png']) await upload(name)
  const visit = openAlbum()
  await vi.waitFor(() => expect(names(visit.list)).toHaveLength(2))
  visit.close()
  server.fail({ path: '/images', delay: 150, times: 1 })
  server.fail({ path: '/images', delay: 300, times: 1 })
  const { list, states, close } = openAlbum()
  await vi.waitFor(() => expect(names(list)).toHaveLength(2))
  await list.loadMore()
  // To open a linked photo, the album loads page after page until it finds the photo. It looks for the photo as soon as
  // `loadingMore` is false, so the new items must be in the list by then.
  const isSettled = ({ loadingMore }: { loadingMore: boolean }) => !loadingMore
  expect(states.slice(states.findIndex(({ loadingMore }) => loadingMore)).find(isSettled)?.items).toHaveLength(3)
  close()
})

test('after an upload the album opens offline with the new photo first, and with all the others', async () => {
  for (const name of ['一.png', '二.png', '三.png']) await upload(name)
  const visit = openAlbum()
  await vi.waitFor(() => expect(names(visit.list)).toHaveLength(2))
  await visit.list.loadMore()
  visit.close()
  await upload('四.png')
  await refreshCachedFirstPage(ALBUM)

  goOffline()
  const { list, close } = openAlbum()
  await vi.waitFor(() => expect(names(list)[0]).toBe('四.png'))
  await list.loadMore()
  expect(names(list)).toEqual(['四.png', '三.png', '二.png', '一.png'])
  close()
})
