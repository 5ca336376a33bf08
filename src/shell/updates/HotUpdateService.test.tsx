/*
 * Tests the whole path of an update, from the server's answer to the activation of the bundle,
 * against a fake phone and a fake server. The updater, the waiting bundle and the storage are the
 * real ones; only the plug-in and `fetch` are replaced. A start of the app is played by calling
 * `startWaitingBundle` and creating a new updater, which shares nothing with the old one but the
 * stored values. Fake timers make the long time limits pass at once.
 */
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { HotUpdater, type HotUpdateProgress } from './HotUpdateService'
import { startWaitingBundle } from './startWaitingBundle'
import { keepWaitingBundle, readWaitingBundle } from './waitingBundle'

const OFFER = { version: '2.0.0', url: 'https://files.test/2.zip', checksum: 'c2', message: '【修复】闪退' }
const never = () => new Promise<never>(() => undefined)

// Hoisted code runs before the imports, so modules that read the variable while loading already
// see it.
vi.hoisted(() => vi.stubEnv('VITE_API_BASE_URL', 'https://api.test/api'))

let active: { id: string; version: string }
let reportProgress: (event: { percent: number }) => void
let seen: string[]
let updates: HotUpdater

/**
 * `current` reads `active` at each call, so a test switches the running bundle by assigning that
 * variable. `addListener` hands the listener to the test, which then plays the download progress
 * itself.
 */
const phone = {
  download: vi.fn(),
  next: vi.fn(),
  set: vi.fn(),
  reload: vi.fn(),
  current: async () => ({ bundle: active }),
  addListener: async (_: string, listener: typeof reportProgress) => {
    reportProgress = listener
    return { remove: async () => undefined }
  },
}

/**
 * The installed version is 1.0.0 for every test. A 204 response needs a null body, because the
 * `Response` constructor throws if it gets a text with that status.
 */
const serverAnswers = (answer: unknown, status = 200) =>
  vi.stubGlobal('fetch', async (url: string) =>
    url.endsWith('/version.json')
      ? Response.json({ version: '1.0.0' })
      : new Response(status === 204 ? null : JSON.stringify(answer), { status }),
  )

function newUpdater(): HotUpdater {
  const updater = new HotUpdater()
  updater.setProgressCallback((state: HotUpdateProgress | null) =>
    seen.push(state ? `${state.status} ${state.progress} ${state.message}` : 'none'),
  )
  return updater
}

// The fake phone is shared by all tests, so its calls and answers are reset here. By default `set`
// and `reload` never settle, as on a phone where the restart ends the page before an answer
// arrives.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('DEV', false)
  vi.spyOn(appLogger, 'error').mockImplementation(() => undefined)
  vi.spyOn(appLogger, 'warn').mockImplementation(() => undefined)
  localStorage.clear()
  Object.assign(nativePlugins, { liveUpdate: phone })
  active = { id: 'b1', version: '1.0.0' }
  seen = []
  phone.download.mockReset().mockResolvedValue({ id: 'b2' })
  phone.next.mockReset().mockResolvedValue({})
  phone.set.mockReset().mockImplementation(never)
  phone.reload.mockReset().mockImplementation(never)
  serverAnswers(OFFER)
  updates = newUpdater()
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

test('an automatic update is applied at the next start, before the first page, and is reported once', async () => {
  await updates.performHotUpdate()
  expect(phone.download).toHaveBeenCalledWith({ url: OFFER.url, version: '2.0.0', checksum: 'c2' })
  // `next` must not be called. It would restart the app when the user switches to another one, and text that is being
  // typed would be lost.
  expect([phone.next.mock.calls, phone.set.mock.calls, seen]).toEqual([[], [], []])

  // Not awaited, because `set` never settles here. Advancing by 0 ms just lets the pending
  // promises run.
  void startWaitingBundle()
  await vi.advanceTimersByTimeAsync(0)
  expect(phone.set).toHaveBeenCalledExactlyOnceWith({ id: 'b2' })
  active = { id: 'b2', version: '2.0.0' }
  // The first call removes the stored version before comparing it, so the second finds nothing and
  // returns null.
  expect([await newUpdater().applyPendingUpdate(), await newUpdater().applyPendingUpdate()]).toEqual(['2.0.0', null])
})

test('a bundle that was downloaded before a new installation is not applied', async () => {
  await updates.performHotUpdate()
  // The bundle was kept as a replacement for 1.0.0. With 0.9.0 it no longer matches the running
  // version.
  keepWaitingBundle({ ...readWaitingBundle()!, replaces: '0.9.0' })
  await startWaitingBundle()
  expect(phone.set).not.toHaveBeenCalled()
})

test('a bundle that could not be activated is not reported as applied', async () => {
  phone.set.mockRejectedValue(new Error('gone'))
  await updates.performHotUpdate()
  await startWaitingBundle()
  // The second start must not try the same bundle again. Version 1.0.0 is still active, so 2.0.0
  // is not reported.
  await startWaitingBundle()
  expect(phone.set).toHaveBeenCalledOnce()
  expect(await newUpdater().applyPendingUpdate()).toBeNull()
})

// The last column tells whether the check itself failed. No offer is a normal result, but an offer
// that can't be used or a server error counts as a failure.
test.each([
  ['nothing new', null, 204, false],
  ['an answer without a version', {}, 200, false],
  ['a bundle without a checksum', { ...OFFER, checksum: '' }, 200, true],
  ['a bundle over plain HTTP', { ...OFFER, url: 'http://files.test/2.zip' }, 200, true],
  ['a broken server', OFFER, 500, true],
])('%s: nothing is downloaded', async (_, answer, status, failed) => {
  serverAnswers(answer, status)
  expect(await updates.performManualCheck()).toBe(false)
  expect(updates).toMatchObject({ hasCheckFailed: failed, isUpdating: false })
  await updates.performHotUpdate()
  expect(phone.download).not.toHaveBeenCalled()
})

test('a skipped version is neither offered again nor applied, even if it was already downloaded', async () => {
  await updates.performHotUpdate()
  expect(await updates.performManualCheck()).toBe(true)
  // The waiting bundle has the same checksum as the refused offer, so it is dropped too. The skip
  // applies to exactly 2.0.0, which is why 2.0.1 is offered again below.
  await updates.dismissConfirm()
  await startWaitingBundle()
  expect(phone.set).not.toHaveBeenCalled()
  expect(await updates.performManualCheck()).toBe(false)
  serverAnswers({ ...OFFER, version: '2.0.1' })
  expect(await updates.performManualCheck()).toBe(true)
})

test('an update that the user has requested shows its progress, and the app restarts at once', async () => {
  let finish: (bundle: { id: string }) => void = () => undefined
  phone.download.mockReturnValue(new Promise((resolve) => (finish = resolve)))
  await updates.performManualCheck()
  updates.confirmUpdate()
  await vi.advanceTimersByTimeAsync(0)
  // 33.6 and 33.9 both become 34, which is reported once, and 120 is limited to 100.
  for (const percent of [33.6, 33.9, 120]) reportProgress({ percent })
  finish({ id: 'b2' })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(phone.set).toHaveBeenCalledWith({ id: 'b2' })
  expect(seen).toEqual([
    'confirming 0 发现新版本 2.0.0',
    'downloading 0 下载更新包...',
    'downloading 34 下载更新包... 34%',
    'downloading 100 下载更新包... 100%',
    'extracting 100 下载完成，正在重启应用…',
    'extracting 100 正在重启应用，首次加载较慢，请稍候…',
  ])
  // The app is already restarting, so `cancel` has no effect.
  updates.cancel()
  expect(seen).toHaveLength(6)
})

// The second column is the bundle that is active after the attempt. The download has the id b2, so
// b1 means that the switch failed, and b2 that only the restart is missing.
test.each([
  ['the phone refuses the bundle', 'b1', async () => Promise.reject(new Error('no index')), '激活更新包，请重试'],
  ['the phone never answers', 'b1', never, '激活更新包，请重试'],
  ['the new bundle is active but nothing restarts', 'b2', never, '请关闭 App 后重新打开完成更新'],
])('%s: the user sees an error', async (_, activeId, set, message) => {
  phone.set.mockImplementation(set)
  await updates.performManualCheck()
  updates.confirmUpdate()
  active = { id: activeId, version: '' }
  // The longest case takes 32 seconds for `set` and 4 more for `reload`, which is 36 in all.
  await vi.advanceTimersByTimeAsync(40_000)
  expect(seen.pop()).toContain(message)
  expect(updates.isUpdating).toBe(false)
})

test.each([
  ['makes no progress', false, '更新失败: 下载超时（90 秒未收到进度），请检查网络后重试'],
  ['never ends', true, '更新失败: 下载超时，请检查网络后重试'],
])('a download that %s is aborted', async (_, reports, message) => {
  phone.download.mockImplementation(never)
  await updates.performManualCheck()
  updates.confirmUpdate()
  await vi.advanceTimersByTimeAsync(0)
  for (let second = 0; second < 300; second += 10) {
    // The same 5 percent is sent every 10 seconds. Each report counts as a sign of life, so the
    // 90-second limit isn't reached and only the limit for the whole download ends it.
    if (reports) reportProgress({ percent: 5 })
    await vi.advanceTimersByTimeAsync(10_000)
  }
  expect(seen.pop()).toBe(`error 0 ${message}`)
})

test('a cancelled download that ends during the next attempt changes nothing', async () => {
  let finish: (bundle: { id: string }) => void = () => undefined
  phone.download.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  await updates.performManualCheck()
  updates.confirmUpdate()
  await vi.advanceTimersByTimeAsync(0)
  updates.cancel()
  await updates.performManualCheck()
  // The old download ends while the second attempt waits for the user. Its own run is marked as
  // cancelled, so it neither activates its bundle nor ends the new run.
  finish({ id: 'old' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(phone.set).not.toHaveBeenCalled()
  expect(seen.pop()).toBe('confirming 0 发现新版本 2.0.0')
  expect(updates.isUpdating).toBe(true)
})

test('without native preferences the browser storage is used', async () => {
  Object.assign(nativePlugins, { preferences: { get: never, set: async () => Promise.reject(new Error('none')) } })
  await updates.skipVersion('3')
  expect(keyValueStore.read('hotupdate_skipped_version')).toBe('3')
})
