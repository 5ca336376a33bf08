import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { clearAllData } from '@/localdata/db'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { driveApi } from '@/services/driveApi'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { trackFolderUpload } from '@/services/uploads/folders/unfinishedFolders'
import { createTestServer } from '../../../server/testServer'
import { useMemoryDrive } from '../place/memoryDrive'
import { describeDropped } from './DriveDropZone'
import { DriveUploadButton } from './DriveUploadButton'
import { uploadPicked } from './driveUploads'
import { reportInterruptedFolders } from './reportInterruptedFolders'
import { uploadDropped } from './uploadDropped'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  await signInTo(server)
  await clearAllData()
  await invalidateLocalFirst(['drive'])
})
afterEach(() => vi.restoreAllMocks())

const text = (name: string) => new File(['海'], name, { type: 'text/plain' })
const tree = (name: string, ...files: string[]): DirectoryTree => ({ name, files: files.map(text), children: [] })
const drop = (directories: ReturnType<typeof tree>[], ...files: string[]) =>
  uploadDropped({ directories, files: files.map(text), unsupportedFolder: false }, null, '根目录')

test('one toast reports the uploaded files and names the missing ones', async () => {
  const [success, warning, error] = (['success', 'warning', 'error'] as const).map((kind) => vi.spyOn(toast, kind))
  await drop([tree('空')])
  expect(success!.mock.lastCall![0]).toBe('已新建文件夹')
  server.fail({ path: '/drive/folders', method: 'POST', status: 500, times: 1 })
  await drop([tree('坏', 'a.txt')], 'b.txt')
  expect(warning!.mock.lastCall).toMatchObject([
    '已上传 1 个文件，其余没有传上',
    { description: '「坏/」文件夹创建失败' },
  ])
  const mend = server.fail({ path: '/upload/file', status: 400 })
  await drop([], 'c.txt')
  mend()
  expect(error!.mock.lastCall).toMatchObject(['上传失败', { description: expect.stringMatching(/^「c.txt」/) }])
})

test('a folder and a file whose responses were lost are created only once', async () => {
  for (const path of ['/drive/folders', '/upload/file'])
    server.fail({ path, method: 'POST', drop: true, applied: true, times: 1 })
  await drop([tree('合同', 'a.txt', 'b.txt')])
  const [folder, ...others] = (await driveApi.listFolders()).folders.filter(({ name }) => name.startsWith('合同'))
  expect(others).toEqual([])
  expect((await driveApi.listFiles(1, 20, folder!.id)).files.map(({ filename }) => filename)).toEqual([
    'b.txt',
    'a.txt',
  ])
})

test('a file whose responses were lost is reported as possibly uploaded, a refused one as failed', async () => {
  const error = vi.spyOn(toast, 'error')
  const pick = () => uploadPicked('files', text('d.txt'), { folderId: null, onUploaded: vi.fn(), onView: vi.fn() })
  server.fail({ path: '/upload/file', drop: true, applied: true, times: 2 })
  await pick()
  expect(error.mock.lastCall![0]).toMatch(/可能已经传上/)
  server.fail({ path: '/upload/file', status: 400, times: 1 })
  await pick()
  expect(error.mock.lastCall![0]).toBe('文档上传失败，请重试')
})

test('if a folder is deleted during its upload, the remaining files do not end up at the top level', async () => {
  const warning = vi.spyOn(toast, 'warning')
  const trip = { ...tree('旅行', 'a.txt', 'b.txt', 'c.txt'), children: [tree('票据', 'd.txt')] }
  const { files } = server.world
  const write = files.write.bind(files)
  let written = 0
  vi.spyOn(files, 'write').mockImplementation(async (name, bytes) => {
    written += 1
    // Another device deletes the folder while the second file is being uploaded.
    if (written === 2) {
      const [folder] = (await driveApi.listFolders()).folders.filter(({ name }) => name === '旅行')
      await driveApi.deleteFolder(folder!.id)
    }
    await write(name, bytes)
  })
  await drop([trip], 'e.txt')
  expect(warning.mock.lastCall).toMatchObject([
    '已上传 2 个文件，其余没有传上',
    { description: '「旅行」已被删除、「票据」已被删除' },
  ])
  expect((await driveApi.listFiles(1, 50, null)).files.map(({ filename }) => filename)).not.toContain('b.txt')
  expect((await driveApi.getTrash()).map(({ filename }) => filename).sort()).toEqual(['a.txt', 'b.txt', 'd.txt'])
})

test('after a lost response, another file with a similar name is not mistaken for the upload', async () => {
  await drop([], 'a.txt')
  server.fail({ path: '/upload/file', method: 'POST', drop: true, times: 2 })
  await drop([], 'a.md')
  const names = (await driveApi.listFiles(1, 20, null)).files.map(({ filename }) => filename)
  expect(names.filter((name) => name.startsWith('a.'))).toEqual(['a.md', 'a.txt'])
})

test('the next start reports a folder upload that ended because the browser was closed', async () => {
  const { id } = await driveApi.createFolder('旅行')
  const warning = vi.spyOn(toast, 'warning')
  const key = `velmorine:folder-upload:${id}`
  let left = ''
  await trackFolderUpload({ folderId: id, name: '旅行', total: 40 }, async (note) => {
    note(7)
    left = localStorage.getItem(key)!
    await reportInterruptedFolders()
  })
  expect(warning).not.toHaveBeenCalled()
  localStorage.setItem(key, left)
  await reportInterruptedFolders()
  await reportInterruptedFolders()
  expect(warning.mock.calls.map(([text]) => text)).toEqual(['「旅行」没有传完：40 个文件到了 7 个'])
})

test('a paste is described by its first three folders', () => {
  const directories = ['A', 'B', 'C', 'D'].map((name) => tree(name, '1', '2', '3'))
  expect(describeDropped({ directories, files: [text('1'), text('2')] })).toBe(
    '「A」「B」「C」 等 4 个文件夹（12 个文件） + 2 个文件',
  )
})

test('an upload goes into the folder where it was started, even if the user has left it', async () => {
  const { id } = await driveApi.createFolder('旅行')
  const Drive = () => {
    const place = useMemoryDrive()
    return (
      <>
        <button onClick={() => place.openFolder(id)}>开</button>
        <button onClick={() => place.openFolder(null)}>回</button>
        <DriveUploadButton place={place} />
      </>
    )
  }
  const success = vi.spyOn(toast, 'success')
  render(<Drive />)
  fireEvent.click(screen.getByText('开'))
  fireEvent.change(screen.getByLabelText('选择文档上传'), { target: { files: [text('票.txt')] } })
  fireEvent.click(screen.getByText('回'))
  await waitFor(() => expect(success).toHaveBeenCalledWith('文档上传成功', expect.anything()))
  expect((await driveApi.listFiles(1, 16, id)).files.map(({ filename }) => filename)).toEqual(['票.txt'])
})

test('a finished upload opens its tab, but not while a dialog is open', async () => {
  const Drive = ({ isWriting }: { isWriting: boolean }) => {
    const place = useMemoryDrive()
    return (
      <>
        <button onClick={() => place.selectTab('images')}>图片</button>
        {isWriting && <div role="dialog" />}
        <p>{place.tab}</p>
        <DriveUploadButton place={place} />
      </>
    )
  }
  const success = vi.spyOn(toast, 'success')
  const upload = async (name: string) => {
    fireEvent.change(screen.getByLabelText('选择文档上传'), { target: { files: [text(name)] } })
    await waitFor(() => expect(success).toHaveBeenCalledOnce())
    success.mockClear()
  }
  const { rerender } = render(<Drive isWriting />)
  fireEvent.click(screen.getByText('图片'))
  await upload('a.txt')
  expect(screen.queryByText('images')).not.toBeNull()
  rerender(<Drive isWriting={false} />)
  await upload('b.txt')
  await screen.findByText('files')
})
