import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { mediaOf, type MediaFields } from '../media.ts'
import { makeSampleVideo } from '../proposals/makeMedia.ts'
import { driveFoldersOf } from '../resources/driveFolderTable.ts'
import { createWebPage } from '../resources/webPages.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import { playTune } from '../scenes/playTune.ts'

const HOUR_MS = 3600_000
const COVERS_AFTER_MS = 10_000
const AT_ONCE = 25
const SIZES = [
  [240, 160],
  [160, 240],
  [200, 200],
  [320, 160],
] as const
const FOLDERS = ['旅行', '家里', '工作']
const DOCUMENTS = [
  ['复盘初稿.txt', 'text/plain'],
  ['花架尺寸.csv', 'text/csv'],
  ['体检须知.md', 'text/markdown'],
] as const
const PAGES = ['清明回家的三天', '滨江夜跑路线']
const NAMES = ['江面', '早茶', '窗边', '绿萝', '晚霞', '山路']

/** Adds `count` pictures, an hour apart, and some sounds, videos, documents, web pages and folders. */
export async function fillDrive({ world, turn, wait }: Pick<ReplyWriter, 'world' | 'turn' | 'wait'>, count: number) {
  const now = Date.now()
  const pictures = SIZES.map(([width, height]) => ({ width, height, bytes: drawPicture(width, height) }))
  const keep = async (fields: Omit<MediaFields, 'size'>, bytes: Uint8Array, hoursAgo: number) => {
    const createdAt = new Date(now - hoursAgo * HOUR_MS).toISOString()
    const { id } = mediaOf(world).insert(turn.userId, { ...fields, size: bytes.length, createdAt } as MediaFields)
    await world.files.write(id, bytes)
  }
  const keepPicture = (at: number, folderId: string | null = null) => {
    const { bytes, ...size } = pictures[at % pictures.length]!
    const filename = `${NAMES[at % NAMES.length]} ${at + 1}.png`
    return keep({ type: 'image', mimeType: 'image/png', filename, folderId, ...size }, bytes, at)
  }

  const known = driveFoldersOf(world).all(turn.userId)
  for (const name of FOLDERS) {
    if (known.some((folder) => folder.name === name && !folder.parentId)) continue
    const { id } = driveFoldersOf(world).insert(turn.userId, { name, parentId: null })
    for (let at = 3; at >= 0; at--) await keepPicture(at, id)
  }
  const tune = playTune(12)
  const film = await makeSampleVideo().catch(() => new Uint8Array([0]))
  // Oldest first, as with uploads.
  for (let at = Math.min(count, 12) - 1; at >= 0; at--) {
    const sound = { type: 'audio', mimeType: 'audio/wav', filename: `潮声 ${at + 1}.wav`, duration: 12 }
    await keep(sound, tune, at * 7)
  }
  for (let at = Math.min(count, 6) - 1; at >= 0; at--) {
    const video = { type: 'video', mimeType: 'video/mp4', filename: `海边 ${at + 1}.mp4`, duration: 4 }
    await keep({ ...video, ...(at < 3 && { coverDueAt: now + COVERS_AFTER_MS }) }, film, at * 9)
  }
  for (let at = Math.min(count, DOCUMENTS.length) - 1; at >= 0; at--) {
    const [filename, mimeType] = DOCUMENTS[at]!
    await keep({ type: 'file', filename, mimeType }, new TextEncoder().encode(filename), at * 11)
  }
  for (let at = Math.min(count, PAGES.length) - 1; at >= 0; at--) {
    const title = PAGES[at]!
    const html = `<!doctype html><body style="font: 20px serif; padding: 2rem"><h1>${title}</h1><p>三天两晚，慢慢走。</p>`
    createWebPage(world, turn.userId, { title, description: '写给**自己**看的一页', html })
  }
  for (let at = count - 1; at >= 0; at--) {
    await keepPicture(at)
    // Lets the server answer other requests in between.
    if (at % AT_ONCE === 0) await wait(1)
  }
}
