/** Samples of what the assistant may ask the user to approve, for "#approve". */
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { mediaOf } from '../media.ts'
import { revisionOf } from '../media/uploadedFiles.ts'
import { propose, type Operation } from '../proposals/proposals.ts'
import { userClock } from '../userClock.ts'
import { drawPicture } from './drawPicture.ts'

type Ask = (writer: ReplyWriter) => Operation[] | Promise<Operation[]>

const operation = (type: string, summary: string, payload: Operation['payload']): Operation => ({
  type,
  summary,
  payload,
})

async function storePhoto({ world, turn }: ReplyWriter) {
  const bytes = drawPicture()
  const fields = { type: 'image', filename: '海边.png', mimeType: 'image/png', size: bytes.length }
  const { id, filename } = mediaOf(world).insert(turn.userId, { ...fields, width: 480, height: 320 })
  await world.files.write(id, bytes)
  return { fileId: id, filename, revision: await revisionOf(world, id) }
}

const WEEKLY_JOTTINGS = operation('create_schedule_task', '新建定时任务「整理一周的随记」', {
  title: '整理一周的随记',
  requirement: '把这一周的随记理成三段：做了什么、想到什么、下周留意什么',
  frequency: 'weekly',
  time: '20:00',
  daysOfWeek: [0],
  enabled: true,
})

const ASKS: Record<string, Ask> = {
  schedule: () => [WEEKLY_JOTTINGS],
  todo({ world, turn }) {
    const date = userClock(world, turn.userId).day()
    return ['买回程的车票', '陪爸爸复查'].map((title) => operation('create_todo', '', { title, date }))
  },
  photo: async (writer) => [
    operation('delete_app_album_photo', '永久删除照片「海边.png」', {
      ...(await storePhoto(writer)),
      impact: '原图和聊天里的图片消息都会删除',
    }),
  ],
  trash: async (writer) => {
    const { fileId, filename } = await storePhoto(writer)
    return [operation('move_app_drive_file_to_trash', `把「${filename}」移到回收站`, { fileId, filename })]
  },
  download: async (writer) => [operation('download_app_album_photo', '下载原图「海边.png」', await storePhoto(writer))],
  theme: () => [operation('create_app_theme', '制作主题「潮间带」', { name: '潮间带' })],
  image: () => [operation('generate_image', '画一张傍晚的海', { prompt: '傍晚的海，远处有灯', maxCredits: 4 })],
  'image-lost': () => [operation('generate_image', '画一张不会回来的图', { prompt: '不返回结果', maxCredits: 4 })],
  video: () => [
    operation('generate_video', '做一段 4 秒的视频', { prompt: '慢慢靠近海面', duration: 4, maxCredits: 20 }),
  ],
  task: () => [
    operation('propose_cloud_task', '', {
      title: '把访谈录音转成带时间的文字',
      requirement: '四段访谈，共 2 小时 10 分。按说话人分段，每段标出开始时间。 #slow',
      reason: '单个录音超过 30 分钟',
      balance: 260,
      attachments: ['一.m4a', '二.m4a', '三.m4a', '四.m4a'],
    }),
  ],
}

export const APPROVAL_KINDS = [...Object.keys(ASKS), 'expired']

/** Makes a sample proposal and returns its id. With the kind "expired", the proposal expires after ten seconds. */
export async function askApproval(writer: ReplyWriter, kind: string): Promise<string> {
  const { world, turn } = writer
  const operations = await (ASKS[kind] ?? ASKS.schedule!)(writer)
  const validMs = kind === 'expired' ? 10_000 : undefined
  return propose(world, turn.userId, { sessionId: turn.sessionId || null, operations, validMs }).id
}
