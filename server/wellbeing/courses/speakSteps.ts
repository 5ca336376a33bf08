import { runEspeak } from '../../runEspeak.ts'
import type { World } from '../../World.ts'
import { keepFile, removeFile } from './courseFiles.ts'
import type { Step } from './courses.ts'

const announcementOf = ({ voiceText, title, type, reps, durationSeconds }: Step): string =>
  voiceText ?? (type === 'reps' ? `准备，${title}，${reps} 个` : `准备，${title}，倒计时 ${durationSeconds} 秒`)

/** Each step with the sound of its announcement. Without the program for it a course is silent, not lost. */
export async function speakSteps(world: World, userId: string, steps: readonly Step[]): Promise<Step[]> {
  return Promise.all(
    steps.map(async (step) => {
      const text = announcementOf(step)
      if (step.spoken?.text === text) return step
      const sound = await runEspeak(text).catch(() => undefined)
      removeFile(world, userId, step.spoken?.fileId)
      if (!sound) return { ...step, spoken: undefined }
      const file = { filename: `${step.title}.mp3`, mimeType: 'audio/mpeg' }
      return { ...step, spoken: { text, fileId: await keepFile(world, userId, new Uint8Array(sound), file) } }
    }),
  )
}
