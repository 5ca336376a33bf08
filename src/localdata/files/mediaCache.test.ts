import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { db } from '../db'
import { fileStorageService } from './fileStorageService'
import { clearAllMediaCacheBans, clearMediaCacheBansForUrls } from './mediaCacheBans'
import { pruneMediaCacheForQuota, runMediaCacheWrite } from './mediaCacheEviction'
import { mediaIdFromSourcePath, resolveMediaCacheIdentity, resolveMediaCacheTarget } from './mediaIdentity'
import { purgeMediaCacheForUrls } from './mediaPurge'
import { getCachedMediaUrl, resolveCachedMediaUrls, revokeMediaUrls, warmMediaCache } from './mediaWarmup'

const HOST = 'https://bucket.media.test'
const MB = 1_000_000
const picture = new Blob(['picture'], { type: 'image/jpeg' })
const resized = (path: string, width: string) => `${HOST}${path}?x-oss-process=image%2Fresize%2C${width}`

let link = 'wifi'
const requests: string[] = []
const store = new Map<string, string>()

beforeEach(async () => {
  link = 'wifi'
  requests.length = 0
  store.clear()
  appLogger.enableConsoleLog = false
  vi.stubEnv('VITE_CORS_MEDIA_HOSTS', '.media.test')
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, value: string) => store.set(key, value),
    removeItem: (key: string) => store.delete(key),
  })
  vi.stubGlobal('fetch', async (url: string) => {
    requests.push(url)
    return new Response(picture)
  })
  vi.spyOn(networkService, 'getStatusAsync').mockImplementation(async () => ({ connected: true, connectionType: link }))
  clearAllMediaCacheBans()
  await db.fileCache.clear()
})

const idOf = (url: string) => resolveMediaCacheIdentity(url).id

test('URLs that differ only in their signature or host share one cached item', () => {
  expect(mediaIdFromSourcePath('abc')).toBe('media_7aigaz_3')
  const signed = `${HOST}/a/b.jpg?Expires=1&Signature=x&OSSAccessKeyId=y&page=2`
  expect(idOf(`https://other.test/a/b.jpg?page=2&expires=9&signature=z`)).toBe(idOf(signed))
  expect(idOf(`${HOST}/a/b.jpg?page=3`)).not.toBe(idOf(signed))
  const frame = (signature: number) =>
    `/video/video-frame?t=0.5&url=${encodeURIComponent(`${HOST}/v.mp4?Signature=${signature}`)}`
  expect(idOf(frame(1))).toBe(idOf(frame(2)))
})

test.each([
  ['w_200', 'w_400', 'thumb', true],
  ['w_400', 'w_401', 'thumb', false],
  ['h_300,w_100', 'h_300,w_50', 'thumb', true],
  ['h_300', 'h_300', 'preview', true],
])('the sizes %s and %s of one picture are a %s, and share one cached item: %s', (one, other, variant, isSame) => {
  expect(resolveMediaCacheTarget(resized('/a.jpg', one)).variant).toBe(variant)
  expect(idOf(resized('/a.jpg', one)) === idOf(resized('/a.jpg', other))).toBe(isSame)
})

test('frames of a video share one poster and one preview', () => {
  const frame = (seconds: string) => resolveMediaCacheIdentity(`https://api.test/v/1/video-frame?t=${seconds}&w=300`)
  expect([frame('0.5').variant, frame('3').variant]).toEqual(['poster', 'preview'])
  expect(frame('3').id).toBe(frame('9').id)
  expect(frame('3').id).not.toBe(frame('0.5').id)
})

test('the 401st picture replaces the least recently used one', async () => {
  const row = { type: 'image', storageType: 'database', blob: picture, size: 7, mimeType: 'image/jpeg' } as const
  await db.fileCache.bulkAdd(
    Array.from({ length: 400 }, (_, index) => ({
      ...row,
      id: `media_${index}_1`,
      fileName: `${index}.jpg`,
      sourcePath: `/${index}.jpg`,
      createdAt: new Date(1000),
      lastAccessAt: new Date(index === 123 ? 5000 : 10_000 + index),
    })),
  )
  vi.useFakeTimers()
  expect(await fileStorageService.cacheMedia(`${HOST}/new.jpg`, picture)).toBe(true)
  vi.advanceTimersByTime(2_000)
  vi.useRealTimers()
  await vi.waitFor(async () => expect(await db.fileCache.count()).toBe(400))
  expect(await db.fileCache.get('media_123_1')).toBeUndefined()
  expect(await fileStorageService.isMediaCached(`${HOST}/new.jpg`)).toBe(true)
})

test('the cache shrinks before the storage quota is used up', async () => {
  const row = { type: 'video', fileName: '', storageType: 'filesystem', mimeType: '', createdAt: new Date(0) } as const
  await db.fileCache.bulkAdd(
    [1, 2, 3].map((at) => ({ ...row, id: `media_${at}`, size: 100 * MB, lastAccessAt: new Date(at) })),
  )
  vi.stubGlobal('navigator', { storage: { estimate: async () => ({ usage: 850 * MB, quota: 1000 * MB }) } })
  await pruneMediaCacheForQuota(fileStorageService.deleteFile)
  expect(await db.fileCache.toCollection().primaryKeys()).toEqual(['media_3'])
})

test('a media type that exceeds the quota twice is not cached until the cache is cleared', async () => {
  const write = vi.fn(async () => {
    throw Object.assign(new Error('transaction aborted'), { inner: { name: 'QuotaExceededError' } })
  })
  expect(await runMediaCacheWrite('video', write, fileStorageService.deleteFile)).toBe(false)
  expect(write).toHaveBeenCalledTimes(2)
  const cache = (type: string) => fileStorageService.cacheMedia(`${HOST}/${type}`, picture, type)
  expect([await cache('video'), await cache('image')]).toEqual([false, true])
  await fileStorageService.clearAllMediaFiles()
  expect(await cache('video')).toBe(true)
})

test('on mobile data only small pictures are downloaded', async () => {
  link = 'cellular'
  expect(await warmMediaCache(`${HOST}/a.jpg`)).toBe(false)
  expect(await warmMediaCache(`${HOST}/a.mp4`, 'video')).toBe(false)
  expect(await warmMediaCache('https://elsewhere.test/a.jpg')).toBe(false)
  expect(requests).toEqual([])
  expect(await warmMediaCache(resized('/a.jpg', 'w_200'))).toBe(true)
  link = 'wifi'
  expect(await warmMediaCache(`${HOST}/a.jpg`)).toBe(true)
  link = 'cellular'
  expect(await warmMediaCache(`${HOST}/a.jpg?Signature=new`)).toBe(true)
  expect(requests).toHaveLength(2)
})

test('a banned picture is deleted in every size, and neither shown from the cache nor downloaded again', async () => {
  const original = `${HOST}/a/b.jpg?Signature=1`
  const thumbnail = resized('/a/b.jpg', 'w_200')
  await warmMediaCache(original)
  await warmMediaCache(thumbnail)
  await warmMediaCache(`${HOST}/c.jpg`)
  const { urls, createdBlobUrls } = await resolveCachedMediaUrls([original, thumbnail, `${HOST}/unknown.jpg`])
  expect(urls).toEqual([...createdBlobUrls, `${HOST}/unknown.jpg`])
  expect(createdBlobUrls).toHaveLength(2)
  revokeMediaUrls(createdBlobUrls)

  await purgeMediaCacheForUrls([original])
  expect(await db.fileCache.count()).toBe(1)
  expect(await getCachedMediaUrl(`${HOST}/a/b.jpg?Signature=2`)).toBeNull()
  expect(await warmMediaCache(`${HOST}/a/b.jpg?Signature=2`)).toBe(false)
  expect(JSON.parse(store.get('velmorine-media-cache-bans:v1')!).keys).toHaveProperty(['/a/b.jpg'])

  clearMediaCacheBansForUrls([thumbnail])
  expect(await warmMediaCache(original)).toBe(true)
  expect(store.size).toBe(0)
})

test.each([
  ['the picture is banned', () => purgeMediaCacheForUrls([`${HOST}/a.jpg`])],
  ['the user signs out', async () => store.delete('userId')],
])('a download is not cached if %s in the meantime', async (_, interrupt) => {
  store.set('userId', 'ann')
  vi.stubGlobal('fetch', async () => {
    await interrupt()
    return new Response(picture)
  })
  expect(await warmMediaCache(`${HOST}/a.jpg`)).toBe(false)
  expect(await db.fileCache.count()).toBe(0)
})
