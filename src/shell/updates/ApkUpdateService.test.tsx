/*
 * Tests the package updater with a fake phone plug-in and a fake update server. Each test gets a
 * new updater, whose reports are collected as short texts in `seen`, while `asked` collects the
 * requested addresses. The tests drive the public methods in the order in which the dialogs would
 * call them and then compare these records.
 */
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { ApkUpdater } from './ApkUpdateService'

// Hoisted above the imports, so that a module which reads the address while loading already finds
// it.
vi.hoisted(() => vi.stubEnv('VITE_API_BASE_URL', 'https://api.test/api'))
// Off Android or outside the native app, `checkUpdate` returns null before it asks the server.
vi.mock('@/core/platform/platform', () => ({ isNativeApp: () => true, getPlatformName: () => 'android' }))

/**
 * The size is text on purpose: it has to reach the plug-in as the number 900.
 */
const OFFER = { required: true, versionName: '3.1', versionCode: 120, url: 'https://files.test/app.apk', size: '900' }

const phone = {
  getNativeVersionInfo: async () => ({ versionName: '3.0', nativeCapability: 7 }),
  canInstallUnknownApps: vi.fn(),
  downloadAndInstall: vi.fn(),
  installApk: vi.fn(),
}

let asked: string[]
let seen: string[]
let updates: ApkUpdater

const serverOffers = (android: unknown) =>
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    // JSON leaves out undefined values, so `serverOffers(undefined)` answers with an empty object.
    return Response.json({ android })
  })

beforeEach(() => {
  vi.stubEnv('DEV', false)
  vi.spyOn(appLogger, 'error').mockImplementation(() => undefined)
  vi.spyOn(appLogger, 'warn').mockImplementation(() => undefined)
  localStorage.clear()
  Object.assign(nativePlugins, { apkInstaller: phone })
  phone.canInstallUnknownApps.mockReset().mockResolvedValue({ allowed: true })
  phone.downloadAndInstall.mockReset().mockResolvedValue({ filePath: '/app.apk' })
  phone.installApk.mockReset().mockResolvedValue(undefined)
  asked = []
  seen = []
  serverOffers(OFFER)
  // A new instance instead of the shared service, so that a running update or a pending version
  // doesn't carry over to the next test.
  updates = new ApkUpdater()
  updates.setProgressCallback((state) => seen.push(state ? `${state.status} ${state.message}` : 'none'))
})

afterEach(() => {
  vi.unstubAllEnvs()
})

test('the whole update: offer, missing permission, download and system installer', async () => {
  // The two refusals are used up by `confirmUpdate` and the first retry; the later calls get the
  // default answer, which allows it.
  phone.canInstallUnknownApps.mockResolvedValueOnce({ allowed: false }).mockResolvedValueOnce({ allowed: false })
  expect(await updates.checkAndPrompt()).toBe(true)
  await updates.confirmUpdate()
  await updates.retryAfterPermission()
  // A double tap starts only one download.
  await Promise.all([updates.retryAfterPermission(), updates.retryAfterPermission()])
  expect(asked).toEqual(['https://api.test/api/app/update-manifest?nativeCapability=7&apkVersionName=3.0'])
  // Both taps pass the permission check, but the first sets `isDownloading` before the second
  // continues, so the plug-in is called once.
  expect(phone.downloadAndInstall.mock.calls).toEqual([[{ url: OFFER.url, expectedSize: 900 }]])
  expect(phone.installApk).toHaveBeenCalledWith({ filePath: '/app.apk' })
  expect(seen).toEqual([
    'confirming 发现新版本 3.1',
    'need_permission 需要开启「安装未知应用」权限',
    'need_permission 尚未开启「安装未知应用」权限',
    'downloading 正在下载 v3.1...',
    'installing 正在启动安装...',
    'done 请在系统安装界面完成安装',
  ])
  expect(updates.isUpdating).toBe(false)
})

test('a failed download says why and can be tried again', async () => {
  phone.downloadAndInstall.mockRejectedValue(new Error('空间不足'))
  await updates.checkAndPrompt()
  await updates.confirmUpdate()
  expect(seen.pop()).toBe('error 更新失败: 空间不足')
  // True only because the failed download has reset `isUpdating`; otherwise the check would return
  // false at once.
  expect(await updates.checkAndPrompt()).toBe(true)
})

test.each([
  ['no update needed', { ...OFFER, required: false }, false],
  ['no package', undefined, false],
  ['a package over plain HTTP', { ...OFFER, url: 'http://files.test/app.apk' }, true],
])('%s: nothing is offered', async (_, offer, failed) => {
  serverOffers(offer)
  expect(await updates.checkAndPrompt()).toBe(false)
  // Tells "no update" from "unknown": the plain HTTP address makes the check throw, which counts
  // as a failure, while the other two are regular answers.
  expect(updates.hasCheckFailed).toBe(failed)
})

test('a skipped package is not offered again, and no older one, but a newer one is', async () => {
  await updates.checkAndPrompt()
  updates.dismissAndSkip()
  const offered = []
  // Version 120 was skipped, and 120 >= 119 and 120 >= 120 hold back the first two. 121 has to be
  // last, because its offer leaves an update running and blocks further checks.
  for (const versionCode of [119, 120, 121]) {
    serverOffers({ ...OFFER, versionCode })
    offered.push(await updates.checkAndPrompt())
  }
  expect(offered).toEqual([false, false, true])
})
