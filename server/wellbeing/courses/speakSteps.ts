import type { World } from '../../World.ts'
import { removeCourseFile, saveCourseFile } from './courseFiles.ts'
import type { Step } from './courses.ts'

const announcementOf = ({ voiceText, title, type, reps, durationSeconds }: Step): string =>
  voiceText ?? (type === 'reps' ? `准备，${title}，${reps} 个` : `准备，${title}，倒计时 ${durationSeconds} 秒`)

/** Adds the spoken announcement to each step. If the voice fails, the course is saved without sound. */
export async function speakSteps(world: World, userId: string, steps: readonly Step[]): Promise<Step[]> {
  const spoken: Step[] = []
  // One after the other, because the voice needs a lot of memory.
  for (const step of steps) spoken.push(await speakStep(world, userId, step))
  return spoken
}

async function speakStep(world: World, userId: string, step: Step): Promise<Step> {
  const text = announcementOf(step)
  if (step.spoken?.text === text) return step
  const sound = await world.speak(text, { format: 'mp3' }).catch(() => undefined)
  removeCourseFile(world, userId, step.spoken?.fileId)
  if (!sound) return { ...step, spoken: undefined }
  const file = { filename: `${step.title}.mp3`, mimeType: 'audio/mpeg' }
  return { ...step, spoken: { text, fileId: await saveCourseFile(world, userId, sound, file) } }
}
