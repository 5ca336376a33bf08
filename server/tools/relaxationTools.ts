/** Tools for meditations, workouts and background sounds. */
import { z } from 'zod'
import { badRequest } from '../http/errors.ts'
import { mediaUrlAt, TEN_YEARS } from '../media.ts'
import { saveSound } from '../plugins/sounds/saveSound.ts'
import { COURSE_NAMES, offerCourse } from '../wellbeing/courses/courseCard.ts'
import { PRACTICES } from '../wellbeing/practices.ts'
import { tool } from './Tool.ts'

/**
 * Offers something to relax with: a meditation, a short workout or a background sound. Each tool
 * picks from a fixed set of choices and answers with a sentence and a card. The meditation is put
 * together from `PRACTICES` alone, the workout card comes from `offerCourse`, and a sound is first
 * saved as a media file of the user.
 */
const PRACTICE_IDS = PRACTICES.map(({ id }) => id)

export const recommendPractice = tool({
  name: 'recommend_meditation',
  description: '推荐一段冥想或呼吸练习',
  input: z.object({ practice: z.enum(PRACTICE_IDS), minutes: z.number().int().min(1).max(60).optional() }),
  run(_, { practice, minutes }) {
    // The schema accepts only ids taken from `PRACTICES`, so the search finds one and the `!`
    // holds.
    const { id, title, description, defaultDuration } = PRACTICES.find((each) => each.id === practice)!
    // Durations are in seconds: 5 minutes become 300. Without `minutes` the practice's own
    // duration is used.
    const durationSeconds = minutes ? minutes * 60 : defaultDuration
    return {
      said: `试试「${title}」吧，准备好了就点开始。`,
      data: { id, title, durationSeconds },
      card: {
        event: 'meditation_card',
        card: { type: 'meditation', exerciseId: id, title, durationSeconds, description },
      },
    }
  },
})

export const createWorkout = tool({
  name: 'create_workout',
  description: '编一套动作：放松肩颈、舒缓腰背或腿脚，或者全身动一动',
  input: z.object({ part: z.enum(COURSE_NAMES).default('neck') }),
  run({ world, userId }, { part }) {
    const offered = offerCourse(world, userId, part)
    // The card is loosely typed, so the cast relies on `offerCourse` filling in these three
    // fields.
    const { id, title, stepCount } = offered.card as { id: string; title: string; stepCount: number }
    return { said: `来一套「${title}」吧，${stepCount} 个动作，跟着做就行。`, data: { id, title }, card: offered }
  },
})

/**
 * The keys serve as the schema's choices and are also spoken in the answer, so renaming one
 * changes both. The values tell `saveSound` which sound to take.
 */
const SOUNDS = {
  雨声: 'rain/light-rain',
  大雨: 'rain/heavy-rain',
  雷声: 'rain/thunder',
  海浪声: 'nature/waves',
  溪水声: 'nature/river',
  篝火声: 'nature/campfire',
  风声: 'nature/wind',
  鸟叫声: 'animals/birds',
  虫鸣声: 'animals/crickets',
  猫咪呼噜声: 'animals/cat-purring',
  咖啡馆的声音: 'places/cafe',
  白噪音: 'noise/white-noise',
}
export type SoundName = keyof typeof SOUNDS
const SOUND_NAMES = Object.keys(SOUNDS) as SoundName[]

const TO_STOP = '想停的时候说「别放了」。'

export const playSound = tool({
  name: 'play_sound',
  description: '播放雨声、海浪、白噪音这样的声音',
  input: z.object({ sound: z.enum(SOUND_NAMES) }),
  async run({ world, userId, origin, isCall }, { sound }) {
    // This is checked first, so that no file is saved for a sound that can't be played during a
    // call.
    if (isCall) throw badRequest('通话里放不了声音，挂了以后在聊天里说一声就行')
    const file = await saveSound(world, userId, SOUNDS[sound], sound)
    const { id, filename, title, artist, duration, size, loops } = file
    // The URL is built from the id of the saved file, so saving has to finish before it.
    const url = mediaUrlAt(world, origin, id, TEN_YEARS)
    return {
      said: `${sound}来了，会一直放着。${TO_STOP}`,
      data: { id, title },
      card: {
        event: 'music_created',
        card: { type: 'music', id, url, filename, title, artist, duration, size, loops },
      },
    }
  },
})
