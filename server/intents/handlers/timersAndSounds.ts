/** Handles requests for things that run on the device for a while: a meditation, a workout, a sound, a timer. */
import { controlAudio, controlFocus, startTodoFocus } from '../../tools/deviceTools.ts'
import { createWorkout, playSound as play, recommendPractice, type SoundName } from '../../tools/relaxationTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseMinutes } from '../parsing/parseDuration.ts'
import { textReply, toolReply, type Reply } from '../Reply.ts'

/** Matches a request to stop now, but not 半小时后关. */
const STOPS = /(?<!后[再就]?)(?:停|关(?=$|[掉了吧上一]))|结束|取消|删|不要|别[放播响]|不[听学]了/

export const handleMeditation = ({ text }: MessageContext): Reply =>
  toolReply(recommendPractice, {
    practice: /睡|躺/.test(text) ? 'body_scan' : 'breathing',
    minutes: parseMinutes(text),
  })

export const handleWorkout = ({ text }: MessageContext): Reply =>
  toolReply(createWorkout, {
    part: /[肩颈脖]/.test(text) ? 'neck' : /[腰背]/.test(text) ? 'back' : /[腿脚膝]/.test(text) ? 'legs' : 'body',
  })

const SOUNDS: readonly [RegExp, SoundName][] = [
  [/雷/, '雷声'],
  [/雨/, '雨声'],
  [/海|浪/, '海浪声'],
  [/溪|河|流水/, '溪水声'],
  [/火/, '篝火声'],
  [/风/, '风声'],
  [/鸟/, '鸟叫声'],
  [/虫/, '虫鸣声'],
  [/猫/, '猫咪呼噜声'],
  [/咖啡/, '咖啡馆的声音'],
]
export function handleSound({ text }: MessageContext): Reply {
  if (/暂停/.test(text)) return toolReply(controlAudio, { action: 'pause' })
  if (STOPS.test(text)) return toolReply(controlAudio, { action: 'stop' })
  if (/歌|音乐|曲|琴/.test(text))
    return textReply('歌和音乐我还放不了，这些声音可以：', ['放点雨声', '放点海浪声', '放点白噪音'])
  return toolReply(play, { sound: SOUNDS.find(([words]) => words.test(text))?.[1] ?? '白噪音' })
}

const ACTIONS: readonly [RegExp, 'pause' | 'resume' | 'stop'][] = [
  [/暂停/, 'pause'],
  [/^(?:接着|继续|恢复)(?:放|计时|专注|番茄钟)?[吧。]*$/, 'resume'],
  [/^(?:算了[，,\s]*)?(?:停|别[放播]|关[掉了]|结束|不(?:[看听学练]|专注)了)/, 'stop'],
]

export function handleFocus({ text, todos }: MessageContext): Reply {
  const minutes = parseMinutes(text)
  const todo = todos().find(({ title }) => text.includes(`「${title}」`))
  if (todo) return toolReply(startTodoFocus, { todoId: todo.id, minutes })
  // The timer may have been started on the page of a todo, so 继续专注 needs no earlier message about it.
  const action = ACTIONS.find(([words]) => words.test(text))?.[1] ?? (STOPS.test(text) ? 'stop' : 'start')
  return toolReply(controlFocus, { action: minutes ? 'start' : action, minutes })
}

/** Matches words that name a timer or a sound. */
const NAMES_WHAT = /音乐|声|歌|专注|计时|番茄/

/**
 * Pauses, resumes or stops the timer or sound that was started last: 暂停 · 停掉，不学了. In 暂停音乐 the message itself says
 * what is meant.
 */
export function handlePlaybackControl({ text, answers }: MessageContext): Reply | undefined {
  if (NAMES_WHAT.test(text)) return undefined
  const action = text.length < 10 ? ACTIONS.find(([words]) => words.test(text))?.[1] : undefined
  const last = answers.find((answer) => /计时|会一直放着/.test(answer))
  if (!action || !last) return undefined
  return last.includes('计时') ? toolReply(controlFocus, { action }) : toolReply(controlAudio, { action })
}
