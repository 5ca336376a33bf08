import { createTestServer } from '@/../server/testServer'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { UploadNetworkError } from '@/core/upload/uploadErrors'
import { driveApi } from '@/services/driveApi'
import type { MediaUploads } from '../mediaUploads'
import { buildDirectoryTree, summarizeDirectoryTree, uniqueFolderName } from './DirectoryTree'
import { filesBesideFolders, readDroppedItems } from './readDroppedItems'
import {
  classifyUploadKind,
  describeUploadFailure,
  formatFailureSummary,
  uploadDirectoryTree,
  uploadInto,
} from './uploadDirectoryTree'

vi.mock('@/services/driveCache', () => ({
  withDriveListCache: (_name: string, _params: unknown, load: () => unknown) => load(),
  cacheDriveItems: () => undefined,
}))

const file = (path: string, type = '') =>
  Object.defineProperty(new File(['x'], path.split('/').pop()!, { type }), 'webkitRelativePath', { value: path })

test('an uploaded folder gets a number if its name is taken, keeps its structure, and reports what is missing', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  const { token } = await server.signIn()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    const isBroken = typeof init.body === 'string' && init.body.includes('坏')
    return isBroken ? Promise.resolve(new Response('{"message":"不行"}', { status: 400 })) : server.fetch(url, init)
  })
  apiClient.setToken(token)
  await driveApi.createFolder('照片')

  const sent: string[] = []
  const taken = (kind: string) => async (each: File) => {
    if (each.name === 'c.mp3') throw new UploadNetworkError()
    sent.push(`${kind} ${each.webkitRelativePath || each.name}`)
    return { id: each.name }
  }
  const uploads = {
    uploadImageOrFile: taken('image'),
    uploadAudio: taken('audio'),
    uploadVideo: taken('video'),
    uploadFile: taken('file'),
  } as unknown as MediaUploads
  const tree = buildDirectoryTree(
    ['照片/a.jpg', '照片/2024/b.mp4', '照片/2024/x/c.mp3', '照片/坏/d.txt', '照片/e.txt'].map((path) => file(path)),
  )
  expect(summarizeDirectoryTree(tree)).toEqual({ fileCount: 5, folderCount: 3, totalSize: 5 })
  const steps: number[] = []
  const result = await uploadDirectoryTree(tree, { uploads, onProgress: ({ done }) => steps.push(done) })
  expect(result).toMatchObject({ rootName: '照片 (2)', fileCount: 4, folderCount: 3, totalSize: 3 })
  expect(sent).toEqual(['image a.jpg', 'file e.txt', 'video b.mp4'])
  expect(steps).toEqual([0, 1, 2, 3, 4])
  expect(formatFailureSummary(result)).toBe('「坏」未能上传、「c.mp3」上传中断')
  const { folders } = await driveApi.listFolders(result.rootFolderId)
  expect(folders.map(({ name, folderCount }) => [name, folderCount])).toEqual([['2024', 1]])
})

test('a short outage of the server loses no file; during a long one, all files together wait only once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let isAway = true
  const answer = async () => {
    if (isAway) throw new TypeError('Failed to fetch')
    return new Response('{}')
  }
  vi.stubGlobal('fetch', answer)
  const uploadFile = vi.fn(async ({ name }: File) => {
    if (isAway) throw new UploadNetworkError()
    return { id: name }
  })
  const upload = (name: string) => uploadInto(null, file(name), { uploadFile } as unknown as MediaUploads)
  vi.spyOn(driveApi, 'listAll').mockResolvedValue({ items: [], total: 0, page: 1, totalPages: 1 })
  const first = upload('a.txt')
  await vi.advanceTimersByTimeAsync(50_000)
  isAway = false
  await vi.advanceTimersByTimeAsync(1_000)
  await first
  expect(uploadFile).toHaveBeenCalledTimes(2)

  isAway = true
  const lost = [upload('b.txt'), upload('c.txt')].map((each) => expect(each).rejects.toThrow('检查网络'))
  await vi.advanceTimersByTimeAsync(61_000)
  await Promise.all(lost)
  const late = expect(upload('d.txt')).rejects.toThrow('检查网络')
  await vi.advanceTimersByTimeAsync(0)
  await late
})

test.each([
  [['照片'], '照片 (2)'],
  [['照片', '照片 (2)'], '照片 (3)'],
  [['照片 (2)', ' 照片'], '照片'],
])('beside %j a folder 照片 becomes %s', (taken, expected) => {
  expect(uniqueFolderName(' 照片', taken)).toBe(expected)
})

test.each([
  ['README', 'application/octet-stream', 'file'],
  ['photo.HEIC', '', 'image'],
  ['song.mp3', 'video/mp4', 'video'],
  ['.mp3', '', 'file'],
  ['clip.3gp', '', 'video'],
])('%s of type "%s" is uploaded as %s', (name, type, kind) => {
  expect(classifyUploadKind({ name, type })).toBe(kind)
})

test.each([
  [new UploadNetworkError(), 5, '上传中断'],
  [new UploadNetworkError(), 0, '空文件无法读取'],
  [Object.assign(new Error('x'), { name: 'NotReadableError' }), 5, '源文件无法读取'],
  [new Error('文件类型不支持'), 5, '文件类型不支持'],
  [undefined, 5, '上传失败'],
])('the reason for %s with a file of %s bytes is %s', (failure, size, reason) => {
  expect(describeUploadFailure(failure, { size })).toBe(reason)
})

test('a dropped folder is read down to level 12; deeper folders and unreadable files are reported', async () => {
  const entry = (name: string, children?: object[]) => ({
    name,
    isDirectory: Boolean(children),
    file: (give: (each: File) => void, fail: () => void) => (name === '锁.txt' ? fail() : give(new File(['x'], name))),
    createReader: () => {
      const batches = [children, []]
      return { readEntries: (give: (entries: unknown) => void) => give(batches.shift()) }
    },
  })
  let deep = entry('13', [])
  for (let level = 12; level > 1; level -= 1) deep = entry(String(level), [deep])
  const items = [entry('1', [deep, entry('锁.txt'), entry('a.txt')]), entry('b.txt')].map((each) => ({
    kind: 'file',
    webkitGetAsEntry: () => each,
    getAsFile: () => new File(['x'], each.name),
  }))
  // Some browsers also list the folder in `files`.
  const data = { items, files: items.map((item) => item.getAsFile()) } as unknown as DataTransfer
  expect(filesBesideFolders(data).map(({ name }) => name)).toEqual(['b.txt'])
  const { directories, files, unsupportedFolder } = await readDroppedItems(data)
  expect([files.map(({ name }) => name), unsupportedFolder]).toEqual([['b.txt'], false])
  const [top] = directories
  expect([top!.unread, top!.files.map(({ name }) => name)]).toEqual([['锁.txt'], ['a.txt']])
  expect(summarizeDirectoryTree(top!).folderCount).toBe(11)
  let last = top!
  while (last.children[0]) last = last.children[0]
  expect(last).toMatchObject({ name: '12', unread: ['13'] })

  const placeholder = { items: [], files: [new File([], '相册')] } as unknown as DataTransfer
  expect(await readDroppedItems(placeholder)).toMatchObject({ files: [], unsupportedFolder: true })
})
