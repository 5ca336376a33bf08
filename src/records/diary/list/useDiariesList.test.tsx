/*
 * Runs the diary list hook against a test server and this device's own stored data. Each test
 * starts with empty storage, a new server and a signed-in user. Diaries arrive through `apiClient`
 * as if from another device, or through `DiariesApi` as if written here; the latter are then
 * passed to `showWrittenDiary` where the open list has to show them. `open` renders the hook, and
 * its `expectShown` waits until the listed contents match exactly, including their order.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { getCurrentUserId } from '@/localdata/currentUser'
import { clearAllData } from '@/localdata/db'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { allMediaOf } from '../../../../server/media'
import { createTestServer } from '../../../../server/testServer'
import { showWrittenDiary, useWrittenDiaries, withWritten } from './diaryCaches'
import { useDiariesList } from './useDiariesList'

let server: ReturnType<typeof createTestServer>
/**
 * Larger counts are older: `day(0)` is 31 March 2026 in UTC and `day(7)` is 24 March. `Date.UTC`
 * carries days that don't fit the month, so `day(-1)` is 1 April and `day(44)` is 15 February.
 */
const day = (count: number) => new Date(Date.UTC(2026, 2, 31 - count)).toISOString()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  // This store belongs to the module and not to a rendered hook, so diaries from the previous test
  // would otherwise show up in the next list.
  useWrittenDiaries.setState({ written: [] })
  await clearAllData()
  server = createTestServer()
  await signInTo(server)
})
afterEach(() => vi.restoreAllMocks())

/** Creates a diary on the server, as another device would. */
const writeElsewhere = (content: string, date: string) =>
  apiClient.post<{ id: string }>('/diaries', { content, date, clientId: content })

/**
 * `contents` reads `result.current` on each call, so it gives the latest render and not the one
 * from the time of opening.
 */
function open() {
  const { result } = renderHook(() => useDiariesList(true))
  const contents = () => result.current.items.map(({ content }) => content)
  return { result, contents, expectShown: (all: string[]) => waitFor(() => expect(contents()).toEqual(all)) }
}

test('diaries from other devices appear on refresh, loaded ones stay, and none is skipped', async () => {
  const all = Array.from({ length: 45 }, (_, at) => `第${at}天`)
  const ids: string[] = []
  // Written one after another, so that `ids[at]` belongs to `all[at]`. With 20 diaries a page, the
  // 45 make pages of 20, 20 and 5.
  for (const [at, content] of all.entries()) ids.push((await writeElsewhere(content, day(at))).id)
  const { result, expectShown } = open()
  await expectShown(all.slice(0, 20))
  await act(() => result.current.loadMore())
  await expectShown(all.slice(0, 40))
  await writeElsewhere('今天', day(-1))
  await act(() => result.current.refresh())
  await expectShown(['今天', ...all.slice(0, 40)])

  // The server now holds one diary less above the next page. If that page were counted from the
  // old number of diaries, it would skip one.
  await act(() => DiariesApi.delete(ids[3]!))
  const left = ['今天', ...all.filter((_, at) => at !== 3)]
  // Holds with 41 items, before the deleted diary leaves the list, and with 40 after. It fails if
  // the list falls back to its first page.
  await waitFor(() => expect(result.current.items.length).toBeGreaterThanOrEqual(40))
  await act(() => result.current.loadMore())
  await expectShown(left)
})

test('when the user returns, older diaries show what another device has changed, and no private pictures', async () => {
  const media = allMediaOf(server.world)
  const photo = media.insert(getCurrentUserId()!, { type: 'image', filename: 'a.png', mimeType: 'image/png', size: 1 })
  const ids: string[] = []
  for (let at = 0; at < 30; at += 1) ids.push((await writeElsewhere(`第${at}天`, day(at))).id)
  // Number 25 is on the second page, so this covers a diary that only `loadMore` brings in.
  await apiClient.put(`/diaries/${ids[25]}`, { imageIds: [photo.id] })
  const { result, contents } = open()
  await waitFor(() => expect(contents()).toHaveLength(20))
  await act(() => result.current.loadMore())
  expect(result.current.items[25]).toMatchObject({ content: '第25天', images: [{ id: photo.id }] })
  await apiClient.put(`/diaries/${ids[25]}`, { content: '改过了' })
  // Changes the picture directly in the server's data, without a request that the app could
  // notice.
  media.update(photo, { privacy: true })
  await act(() => result.current.refresh())
  expect(result.current.items[25]).toMatchObject({ content: '改过了', images: [] })
})

test('a diary written offline is listed at its day, also after a restart, and can be changed', async () => {
  await DiariesApi.create({ content: '上周', date: day(7) })
  const list = open()
  await list.expectShown(['上周'])
  // Both checks have to report offline for the rest of the test. `afterEach` restores them.
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  const diary = await DiariesApi.create({ content: '离线', date: day(0) })
  await act(() => showWrittenDiary(diary))
  await list.expectShown(['离线', '上周'])
  await act(async () => showWrittenDiary(await DiariesApi.update(diary.id, { content: '离线写的' })))
  await list.expectShown(['离线写的', '上周'])

  // Stands for a restart: the store in memory is empty, so the new list can only get the diary
  // from stored data.
  useWrittenDiaries.setState({ written: [] })
  await open().expectShown(['离线写的', '上周'])
})

test('on a slow connection the list shows a new diary before the server responds', async () => {
  await DiariesApi.create({ content: '上周', date: day(7) })
  const list = open()
  await list.expectShown(['上周'])
  // Delays only the loading of lists, by 1e6 ms or almost 17 minutes. Creating a diary is a POST
  // and still succeeds.
  server.fail({ path: '/diaries', method: 'GET', delay: 1e6 })
  await act(async () => showWrittenDiary(await DiariesApi.create({ content: '今天', date: day(0) })))
  // Checked without waiting, because the diary has to be there as soon as `act` ends.
  expect(list.contents()).toEqual(['今天', '上周'])
})

// The two versions share a `clientId` but not an `id`. The one with the server's id has to win
// whether it comes from the loaded items (first argument) or from the written diaries (second).
test('once a diary has its id from the server, its newer text replaces the first version in the list', () => {
  const first = { id: 'local_1', clientId: 'c', content: '写错的', date: day(0) } as DiaryEntry
  const named = { ...first, id: 'server', content: '改好的' }
  expect(withWritten([first], [named], false)).toEqual([named])
  expect(withWritten([named], [first], false)).toEqual([named])
})
