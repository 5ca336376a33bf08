/** Exports of what a user has written. The app shows their progress step by step. */
import { setTimeout as wait } from 'node:timers/promises'
import { Hono } from 'hono'
import { ApiError, badRequest, errorMessageOf, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { isSigned, mediaUrlAt, privateIds } from '../media.ts'
import { sendWhole } from '../media/mediaFiles.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { buildArchive } from './buildArchive.ts'
import { collectEntries, EXPORTED_KINDS, type ExportedSection, type ExportRequest } from './collectEntries.ts'

interface ExportFields extends ExportRequest {
  status: 'processing' | 'completed' | 'failed' | 'deleted'
  progress: number
  currentStep: string
  error?: string
  filename: string
  fileSize?: number
  /** The ids of the files in the archive. Missing in older exports. */
  fileIds?: string[]
}
type Export = ExportFields & Stored

const MAX_PER_DAY = 3
const MAX_STORED = 3
const KEPT_DAYS = 7
const STEP_MS = 500
const STEPS = ['查询数据', '下载文件', '生成文件', '生成浏览页', '打包压缩', '上传中']
/** Signed together with the id of an archive, so that the signature is only valid for downloading this archive. */
const PURPOSE = 'export '

const exportsOf = (world: World) => world.records.table<ExportFields>('exports')
const isOver = ({ createdAt }: Export) => Date.parse(createdAt) + KEPT_DAYS * 24 * 3600_000 < Date.now()

/** The exports that are running in this process. A restart ends them. */
const building = new Set<string>()
const isLost = ({ id, status }: Export) => status === 'processing' && !building.has(id)
const hasWorked = (task: Export) => task.status !== 'failed' && !isLost(task)

/** An export without the fields that the app doesn't need. */
const told = (task: Export) => ({ ...task, fileIds: undefined })

const idsIn = (sections: readonly ExportedSection[]): string[] =>
  sections.flatMap(({ entries }) => entries.flatMap((entry) => entry.fileIds))

async function build(world: World, task: Export): Promise<void> {
  const table = exportsOf(world)
  const change = (changes: Partial<ExportFields>) => table.update(table.find(task.userId, task.id)!, changes)
  building.add(task.id)
  try {
    for (const [at, currentStep] of STEPS.entries()) {
      change({ currentStep, progress: Math.round((100 * at) / STEPS.length) })
      await wait(STEP_MS * world.pace)
    }
    let fileIds: string[]
    let fileSize: number | undefined
    do {
      const sections = collectEntries(world, task.userId, task)
      const ids = idsIn(sections)
      const left = privateIds(world, task.userId, ids)
      fileIds = ids.filter((id) => !left.includes(id))
      await world.files.write(task.id, buildArchive(world, task.userId, sections))
      fileSize = await world.files.size(task.id)
      // If a file became private during the export, the archive is built again.
    } while (privateIds(world, task.userId, fileIds).length)
    change({ status: 'completed', currentStep: '完成', progress: 100, fileSize, fileIds })
    const done = table.all(task.userId).filter(({ status }) => status === 'completed')
    for (const old of done.slice(0, -MAX_STORED)) {
      table.update(old, { status: 'deleted' })
      await world.files.remove(old.id)
    }
  } catch (failure) {
    change({ status: 'failed', error: errorMessageOf(failure, '导出失败', '生成归档时出错，请重试') })
  } finally {
    building.delete(task.id)
  }
}

/** Deletes the finished archives that contain a file or page that becomes private. */
export function deleteArchivesWith(world: World, userId: string, id: string): void {
  for (const task of exportsOf(world).all(userId)) {
    if (task.status !== 'completed') continue
    // The stored ids are preferred, because the records with the file may have been deleted since the export.
    const held = task.fileIds ?? idsIn(collectEntries(world, userId, task))
    if (!held.includes(id)) continue
    exportsOf(world).update(task, { status: 'deleted' })
    void world.files.remove(task.id)
  }
}

/**
 * Deletes old archives, but keeps the list of exports. No record says whether an archive is gone, so each call tries to
 * delete all of them.
 */
export async function clearOldArchives(world: World, userId: string): Promise<void> {
  for (const { id } of exportsOf(world).all(userId).filter(isOver))
    await world.files.remove(id).catch((failure: unknown) => console.error('archive', failure))
}

const isDay = (day: unknown): boolean => day === undefined || /^\d{4}-\d\d-\d\d$/.test(asText(day))

export function exportRoutes(world: World) {
  const table = exportsOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '导出记录')
  const addressOf = (url: string, task: Export) => {
    if (task.status !== 'completed' || isOver(task)) throw notFound('导出文件')
    const { origin, search } = new URL(mediaUrlAt(world, new URL(url).origin, task.id, KEPT_DAYS, PURPOSE))
    return { downloadUrl: `${origin}/api/export/files/${task.id}${search}`, filename: task.filename }
  }

  return new Hono<SignedIn>()
    .post('/', async (c) => {
      const { types, startDate, endDate } = await readBody<ExportRequest>(c)
      if (!Array.isArray(types) || !types.length || !types.every((type) => Object.keys(EXPORTED_KINDS).includes(type)))
        throw badRequest('请选择要导出的内容')
      if (!isDay(startDate) || !isDay(endDate)) throw badRequest('日期格式不正确')
      const { day } = userClock(world, c.var.userId)
      const today = table.all(c.var.userId).filter(({ createdAt }) => day(createdAt) === day())
      if (today.filter(hasWorked).length >= MAX_PER_DAY)
        throw new ApiError(429, '今天已经导出 3 次了，请明天再来', 'EXPORT_LIMIT')
      const task = table.insert(c.var.userId, {
        types,
        startDate,
        endDate,
        status: 'processing',
        progress: 0,
        currentStep: '准备中',
        filename: `岚汐记_${day().replaceAll('-', '')}.zip`,
      })
      void build(world, task)
      return c.json({ taskId: task.id })
    })
    .get('/tasks/:id', (c) => {
      const task = find(c.var.userId, c.req.param('id'))
      return c.json(isLost(task) ? { ...task, status: 'failed', error: '导出被中断了，请重试' } : told(task))
    })
    .get('/tasks/:id/download', (c) => c.json(addressOf(c.req.url, find(c.var.userId, c.req.param('id')))))
    .get('/history', (c) => {
      const shown = table.all(c.var.userId).filter(hasWorked).reverse()
      return c.json(shown.map((task) => ({ ...told(task), expired: isOver(task) })))
    })
    .get('/history/:id/download', (c) => c.json(addressOf(c.req.url, find(c.var.userId, c.req.param('id')))))
}

/** Browsers send no token for a download, so the URL is signed. */
export const exportFileRoutes = (world: World) =>
  new Hono().get('/export/files/:id', async (c) => {
    const id = c.req.param('id')
    if (!isSigned(world, PURPOSE + id, c.req.query('Expires'), c.req.query('Signature')))
      throw new ApiError(403, '链接已失效', 'URL_EXPIRED')
    const name = encodeURIComponent(exportsOf(world).findOfAnyUser(id)?.filename ?? 'export.zip')
    return sendWhole(world, c, id, {
      'Content-Type': 'application/zip',
      'Content-Disposition': `attachment; filename*=UTF-8''${name}`,
    })
  })
