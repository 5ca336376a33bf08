import { act, renderHook, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { driveApi } from '@/services/driveApi'
import { mediaOf } from '../../../server/media'
import { createTestServer } from '../../../server/testServer'
import { allFileLists } from './driveSpace'
import { useAllFiles } from './useAllFiles'

const server = createTestServer()
let userId = ''

beforeEach(async () => {
  userId = (await signInTo(server)).id
  await clearAllData()
  await invalidateLocalFirst(['drive'])
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

async function upload(kind: 'image' | 'file', filename: string): Promise<string> {
  const form = new FormData()
  form.append('file', new File(['海'], filename, { type: kind === 'image' ? 'image/png' : 'text/plain' }))
  return (await apiClient.post<{ id: string }>(`/upload/${kind}`, form)).id
}

const open = () => renderHook(() => useAllFiles(allFileLists(null)))
type View = ReturnType<typeof open>['result']
const names = ({ current }: View) => current.items.map(({ filename }) => filename)
async function readToTheEnd(view: View): Promise<void> {
  await waitFor(() => expect(view.current.items.length).toBeGreaterThan(0))
  for (let pages = 0; view.current.hasMore && pages < 20; pages++) await act(() => view.current.loadMore())
}
const askAgain = () =>
  act(async () => {
    recordsChanged('drive')
    await new Promise((resolve) => setTimeout(resolve, 250))
  })

test('70 photos and one old document stay listed through refreshes, a rename, a deletion and an upload', async () => {
  await upload('file', '旧.txt')
  const ids: string[] = []
  for (let at = 0; at < 70; at++) ids.push(await upload('image', `${at}.png`))
  const { result } = open()
  await readToTheEnd(result)
  expect(result.current.total).toBe(71)
  expect(names(result)).toEqual([...ids.map((_, at) => `${69 - at}.png`), '旧.txt'])

  for (let times = 0; times < 3; times++) await askAgain()
  expect(names(result)).toHaveLength(71)
  await act(() => driveApi.renameItem(ids[20]!, '山.png'))
  await askAgain()
  expect(names(result)).toHaveLength(71)
  expect(names(result)).toContain('山.png')

  await apiClient.delete(`/upload/${ids[30]}`)
  await upload('image', '新.png')
  await askAgain()
  await waitFor(() => expect(names(result)[0]).toBe('新.png'))
  await readToTheEnd(result)
  expect(names(result)).toHaveLength(71)
  expect([names(result)[0], names(result).at(-1)]).toEqual(['新.png', '旧.txt'])
  expect(names(result)).not.toContain('30.png')
})

test('a file that is changed as part of another list, such as the album, is loaded again', async () => {
  const id = await upload('image', '海.png')
  const { result } = open()
  await waitFor(() => expect(names(result)).toEqual(['海.png']))
  await apiClient.patch(`/upload/${id}/rename`, { filename: '山.png' })
  recordsChanged('album')
  await waitFor(() => expect(names(result)).toEqual(['山.png']))
})

test('audio files that the server does not sort by time hold nothing back', async () => {
  for (const batch of ['a', 'b'])
    for (let hoursAgo = 11; hoursAgo >= 0; hoursAgo--) {
      const createdAt = new Date(Date.now() - hoursAgo * 3_600_000).toISOString()
      const sound = { type: 'audio', mimeType: 'audio/wav', filename: `${batch}${hoursAgo}`, size: 1, createdAt }
      mediaOf(server.world).insert(userId, sound)
    }
  const { result } = open()
  await readToTheEnd(result)
  expect(names(result)).toHaveLength(24)
})

test('offline it shows all cached files', async () => {
  await upload('file', '旧.txt')
  for (let at = 0; at < 20; at++) await upload('image', `${at}.png`)
  const visit = open()
  // Only the first page of the photos has been loaded.
  await waitFor(() => expect(names(visit.result)).toHaveLength(16))
  visit.unmount()
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  const { result } = open()
  await readToTheEnd(result)
  expect(names(result)).toHaveLength(17)
  expect(names(result).at(-1)).toBe('旧.txt')
})
