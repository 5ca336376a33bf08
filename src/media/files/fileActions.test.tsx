import { Capacitor } from '@capacitor/core'
import { toast } from 'sonner'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { downloadRemoteFileToDevice } from '../saving/saveToDevice'
import { downloadFileMessage, installApkFromFileMessage, openFileMessageExternally } from './fileActions'

/** The files on the phone: the path of each, and the URL from which it was downloaded. */
let disk: Record<string, string> = {}
const at = ({ directory, path }: { directory?: string; path: string }) => `${directory}/${path}`
const move = (from: string, to: string) => {
  if (!disk[from]) throw new Error('File does not exist')
  disk[to] = disk[from]
}
interface Copying {
  from: string
  to: string
  directory: string
  toDirectory: string
}
const library: string[] = []
let hasLibrary = true
const shared: unknown[] = []
const installed: string[] = []
let mayInstall = true

Object.assign(nativePlugins, {
  filesystem: {
    downloadFile: async (file: { url: string; directory: string; path: string }) => void (disk[at(file)] = file.url),
    getUri: async (file: { directory: string; path: string }) => ({ uri: `file:///${at(file)}` }),
    deleteFile: async (file: { directory: string; path: string }) => delete disk[at(file)],
    copy: async ({ from, to, directory, toDirectory }: Copying) => move(`${directory}/${from}`, `${toDirectory}/${to}`),
    rename: async ({ from, to, directory, toDirectory }: Copying) => {
      move(`${directory}/${from}`, `${toDirectory}/${to}`)
      delete disk[`${directory}/${from}`]
    },
  },
  mediaSaver: {
    saveMedia: async ({ fileName, type }: { fileName: string; type: string }) => {
      if (!hasLibrary) throw new Error('no permission')
      library.push(`${type} ${fileName}`)
    },
  },
  share: { share: async ({ files }: { files: string[] }) => void shared.push(...files) },
  apkInstaller: {
    canInstallUnknownApps: async () => ({ allowed: mayInstall }),
    openInstallSettings: async () => undefined,
    installApk: async ({ filePath }: { filePath: string }) => void installed.push(filePath),
  },
})

beforeEach(() => {
  vi.restoreAllMocks()
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android')
  vi.spyOn(toast, 'error')
  vi.spyOn(toast, 'success')
  disk = {}
  library.length = shared.length = installed.length = 0
})

test.each([
  // A Dockerfile is recognised by its whole name, so it must not get an extension.
  ['Dockerfile', { 'DOCUMENTS/Dockerfile': expect.stringContaining('/upload/1/content') }],
  ['../a/b:c.txt', { 'DOCUMENTS/_a_b_c.txt': expect.any(String) }],
  ['海.heic', { 'DOCUMENTS/海.heic': expect.any(String) }],
])('%s is saved on the phone, and no temporary file remains', async (name, files) => {
  await downloadFileMessage('1', name)
  expect([disk, library]).toEqual([files, []])
  expect(toast.success).toHaveBeenCalledWith('文件已保存到本地')
})

test.each([
  [true, 'gallery', {}, ['image 海.heic']],
  [false, 'documents', { 'DOCUMENTS/海.heic': '/海' }, []],
])('a photo goes into the library (allowed: %s)', async (isAllowed, target, files, pictures) => {
  hasLibrary = isAllowed
  expect(await downloadRemoteFileToDevice('/海', '海.heic')).toBe(target)
  expect([disk, library]).toEqual([files, pictures])
})

test('an installation package is never shared with other apps, whatever its name is', async () => {
  const type = 'application/vnd.android.package-archive'
  vi.stubGlobal('fetch', async () => new Response('', { headers: { 'Content-Type': type } }))
  await openFileMessageExternally('1', '照片.jpg')
  expect(toast.error).toHaveBeenCalledWith('安装包不支持分享')
  expect([shared, disk]).toEqual([[], {}])

  vi.stubGlobal('fetch', async () => new Response('', { headers: { 'Content-Type': 'image/jpeg' } }))
  await openFileMessageExternally('1', '照片 1.jpg')
  expect(shared).toEqual(['file:///CACHE/%E7%85%A7%E7%89%87%201.jpg'])
})

test('an installation package is installed only if the user allows it', async () => {
  mayInstall = false
  await installApkFromFileMessage('1', 'app.apk')
  expect([installed, disk]).toEqual([[], {}])
  mayInstall = true
  await installApkFromFileMessage('1', 'app.apk')
  expect(installed).toEqual(['/CACHE/apk-install/app.apk'])
})
