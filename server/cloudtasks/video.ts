/** Makes a short video from the first picture that the user sent, by slowly zooming into it. */
import { badRequest } from '../http/errors.ts'
import { remainingMedia } from '../media.ts'
import { runFfmpeg } from '../media/runFfmpeg.ts'
import type { World } from '../World.ts'
import { fileName } from './fileKinds.ts'
import { filesSentTo, type Job } from './jobs.ts'
import type { ResultFile } from './ResultFile.ts'

const FRAMES = 25
const AS_MP4 = ['-pix_fmt', 'yuv420p', '-movflags', 'frag_keyframe+empty_moov', '-f', 'mp4']

/** Whether the request carries the settings of the app's skill "MG动画". */
export const wantsVideo = (prompt: string): boolean => prompt.includes('技能：MG 动画')

export async function makeVideo(world: World, job: Job): Promise<ResultFile> {
  const { prompt = '', userId } = job
  const settingOf = (name: string) => new RegExp(`^${name}：(.+)$`, 'm').exec(prompt)?.[1]?.trim() ?? ''
  const duration = Math.min(Number.parseInt(settingOf('每镜默认时长'), 10) || 4, 10)
  const [width, height] = settingOf('画幅') === '9:16' ? [360, 640] : [640, 360]
  const picture = remainingMedia(world, userId, filesSentTo(world, job)).find(({ type }) => type === 'image')
  const filled = `scale=${width}:${height}:force_original_aspect_ratio=increase,crop=${width}:${height}`
  const look = `${filled},zoompan=z=1+on/400:d=${duration * FRAMES}:s=${width}x${height}:fps=${FRAMES}`
  const source = picture && (await world.files.read(picture.id))
  if (!source) throw badRequest('这里只会把一张图片做成片子，请先发一张')
  const bytes = await runFfmpeg(source, { after: ['-frames:v', String(duration * FRAMES), '-vf', look, ...AS_MP4] })
  const filename = fileName(settingOf('片头标题') || job.title, { extension: 'mp4' })
  return {
    filename,
    mimeType: 'video/mp4',
    type: 'video',
    bytes,
    duration,
    width,
    height,
    summary: `片子渲染好了：${filename}\n\n镜头慢慢推近你的第一张图片。分镜和字幕这里还做不了。`,
  }
}
