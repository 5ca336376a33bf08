import { startTask } from '../assistant/backgroundTasks.ts'
import { progressCard } from '../cloudtasks/chatCard.ts'
import { createTask } from '../cloudtasks/jobs.ts'
import { asText } from '../http/readRequest.ts'
import { mediaOf } from '../media.ts'
import { runFfmpeg } from '../media/runFfmpeg.ts'
import { addMessage } from '../messages.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import type { ExecuteOperation } from './executeProposal.ts'

const PICTURE_MS = 5000

/** Options for ffmpeg that turn a picture into a short video, by slowly zooming into it. */
const FILM = ['-vf', 'zoompan=z=1+on/400:d=100:s=480x320:fps=25', '-pix_fmt', 'yuv420p']
const AS_MP4 = ['-movflags', 'frag_keyframe+empty_moov', '-f', 'mp4']

export const makeSampleVideo = () => runFfmpeg(drawPicture(), { after: [...FILM, ...AS_MP4] })

/** Adds a picture to the conversation in which the user has confirmed the operation. */
export const makePicture: ExecuteOperation = async ({ world, userId, sessionId }, { prompt }) => {
  // For tests: a prompt with 不返回 never gets a picture.
  if (asText(prompt).includes('不返回')) await new Promise(() => {})
  await new Promise((resolve) => setTimeout(resolve, PICTURE_MS * world.pace))
  const bytes = drawPicture()
  const fields = { type: 'image', filename: '傍晚的海.png', mimeType: 'image/png', size: bytes.length }
  const { id } = mediaOf(world).insert(userId, { ...fields, width: 480, height: 320 })
  await world.files.write(id, bytes)
  addMessage(world, userId, { role: 'assistant', type: 'image', sessionId, imageFileId: id })
  return { delivery: { href: `/drive?tab=images&fileId=${id}`, label: '在图库中查看' } }
}

export const startVideo: ExecuteOperation = ({ world, userId, sessionId }) => {
  const finish = async () => {
    const own = { role: 'assistant', sessionId } as const
    try {
      const bytes = await makeSampleVideo()
      const fields = { type: 'video', filename: '傍晚的海.mp4', mimeType: 'video/mp4', size: bytes.length }
      const { id } = mediaOf(world).insert(userId, { ...fields, duration: 4, width: 480, height: 320 })
      await world.files.write(id, bytes)
      addMessage(world, userId, { ...own, type: 'video', videoFileId: id })
    } catch {
      addMessage(world, userId, { ...own, content: '视频没有做成：这台服务器没有安装 ffmpeg。' })
    }
  }
  return { taskId: startTask(world, { userId, toolName: 'generate_video', finish }) }
}

/** Starts a cloud task. Its card in the chat shows the progress. */
export const startCloudTask: ExecuteOperation = ({ world, userId, sessionId }, { title, requirement }) => {
  const prompt = asText(requirement) || asText(title)
  const job = createTask(world, userId, { title: asText(title), prompt })
  addMessage(world, userId, { role: 'assistant', type: 'card', sessionId, card: progressCard(job) })
  return { taskId: job.id }
}
