import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { Capacitor } from '@capacitor/core'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData, db } from '../db'
import type { DesktopFolder } from './deviceFiles'
import { fileStorageService } from './fileStorageService'

const photo = (size: number, type = 'image/webp') => new Blob(['é'.repeat(size / 2), 'x'.repeat(size % 2)], { type })

/** Simulates the desktop shell with a temporary folder. Returns a function that lists the files in it. */
function useDesktop() {
  const path = mkdtempSync(join(tmpdir(), 'lanxiji-files-'))
  const folder: DesktopFolder = {
    path,
    write: (name, bytes) => {
      mkdirSync(dirname(join(path, name)), { recursive: true })
      writeFileSync(join(path, name), bytes)
    },
    read: (name) => new Uint8Array(readFileSync(join(path, name))),
    remove: (name) => rmSync(join(path, name), { force: true }),
    list: (name) => readdirSync(join(path, name)),
  }
  vi.stubGlobal('process', Object.assign(Object.create(process), { type: 'renderer' }))
  vi.stubGlobal('desktopFiles', folder)
  onTestFinished(() => rmSync(path, { recursive: true }))
  return () => (readdirSync(path, { recursive: true }) as string[]).filter((name) => name.includes('.')).sort()
}

/** Simulates the phone app. Its file plug-in also works in tests, because it has a version for browsers. */
function usePhone() {
  vi.stubGlobal('window', globalThis)
  const isNative = vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  onTestFinished(() => isNative.mockRestore())
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
})

test.each([
  ['browser', () => undefined, 'database'],
  ['desktop app', useDesktop, 'filesystem'],
  ['phone app', usePhone, 'filesystem'],
])(
  'in a %s a file of 102,399 bytes is stored in the database, and one of 102,400 bytes in the file system if there is one',
  async (_, enter, place) => {
    enter()
    const small = await fileStorageService.saveFile(photo(102_399), 'image')
    const large = await fileStorageService.saveFile(photo(102_400), 'image')
    expect([small.storageType, large.storageType]).toEqual(['database', place])
    for (const [id, size] of [
      [small.id, 102_399],
      [large.id, 102_400],
    ] as const) {
      const kept = await fileStorageService.getFile(id)
      expect(kept?.type).toBe('image/webp')
      expect(await kept?.text()).toBe(await photo(size).text())
      await fileStorageService.deleteFile(id)
      expect(await fileStorageService.getFile(id)).toBeNull()
    }
  },
)

test('a row whose file is missing gives no file, and can still be deleted', async () => {
  useDesktop()
  const { id } = await fileStorageService.saveFile(photo(200_000), 'image')
  await db.fileCache.update(id, { fileName: 'gone.webp' })
  expect(await fileStorageService.getFile(id)).toBeNull()
  await fileStorageService.deleteFile(id)
  expect(await db.fileCache.count()).toBe(0)
})

test('files are deleted a week after their upload, and stay before it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 8) })
  const old = await fileStorageService.saveFile(photo(10), 'image')
  const young = await fileStorageService.saveFile(photo(20), 'audio')
  const waiting = await fileStorageService.saveFile(photo(40), 'video')
  await fileStorageService.markSynced(old.id, 'c1', '/c1')
  vi.setSystemTime(new Date(2026, 2, 3, 10))
  await fileStorageService.markSynced(young.id, 'c2', '/c2')
  expect(await fileStorageService.getStorageInfo()).toEqual({
    total: 70,
    byType: { image: 10, audio: 20, video: 40, file: 0 },
    synced: 30,
    pending: 40,
  })
  vi.setSystemTime(new Date(2026, 2, 10, 9))
  expect(await fileStorageService.cleanupSyncedFiles()).toBe(1)
  vi.useRealTimers()
  expect((await db.fileCache.toCollection().primaryKeys()).sort()).toEqual([waiting.id, young.id].sort())
})

test('clearing the media cache keeps files that are not uploaded yet, unless their rows are deleted', async () => {
  const files = useDesktop()
  const { id } = await fileStorageService.saveFile(photo(200_000), 'image')
  await fileStorageService.cacheMedia('https://media.test/a.jpg', photo(300_000), 'image')
  await fileStorageService.cacheMedia('https://media.test/b.mp4', photo(300_000, 'video/mp4'), 'video')
  expect(files()).toHaveLength(3)
  expect(await fileStorageService.clearAllMediaFiles()).toEqual({ deleted: 2 })
  expect(files()).toEqual([join('images', `${id}.webp`)])
  expect((await fileStorageService.getFile(id))?.size).toBe(200_000)

  await fileStorageService.cacheMedia('https://media.test/a.jpg', photo(300_000), 'image')
  await clearAllData()
  await fileStorageService.clearAllMediaFiles()
  expect(files()).toEqual([])
})
