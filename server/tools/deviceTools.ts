/**
 * Tools that the app carries out on the user's device: player, focus timer, reading voice. The server doesn't know
 * whether they succeed, so its texts must be true in either case. The app itself shows the result.
 */
import { z } from 'zod'
import { quoted } from '../assistant/wording.ts'
import { findOwn } from '../resources/collection.ts'
import { todosOf } from '../resources/todos.ts'
import { VOICES } from '../services/Voice.ts'
import { tool } from './Tool.ts'

/**
 * The keys are the actions that the tool accepts and that the device receives, so renaming one
 * changes what the app is sent.
 */
const PLAYER = {
  pause: '好，要是正在放着，就先停一停。',
  resume: '好，要是有停着的，就接着放。',
  stop: '好，要是正在放着，这就停下来。',
  next: '好，要是后面还有，就换下一首。',
  previous: '好，要是前面还有，就换上一首。',
}
type PlayerAction = keyof typeof PLAYER

export const controlAudio = tool({
  name: 'control_app_audio',
  description: '控制这台设备上的播放器：暂停、继续、停止、换一首',
  input: z.object({ action: z.enum(Object.keys(PLAYER) as PlayerAction[]) }),
  run: (_, { action }) => ({ said: PLAYER[action], device: { action } }),
})

const MAX_FOCUS_MINUTES = 180
/**
 * Shared by both focus tools: a whole number from 1 to 180, or nothing.
 */
const minutes = z.number().int().min(1).max(MAX_FOCUS_MINUTES).optional()

const IF_BUSY = '还有计时没走完的话，要先结束它。'
const FOCUS = {
  // The 25 appears only in the text. If the user names no length, `controlFocus` sends no
  // `minutes` to the device, so the text is true only as long as the app also starts with 25.
  start: (length = 25) => `好，计时 ${length} 分钟。${IF_BUSY}`,
  pause: () => '好，要是正在计时，就先停一停。',
  resume: () => '好，要是有停着的计时，就接着走。',
  stop: () => '好，要是正在计时，这就结束。',
}
type FocusAction = keyof typeof FOCUS

export const controlFocus = tool({
  name: 'control_app_focus',
  description: '控制这台设备上的专注计时：开始、暂停、继续、结束',
  input: z.object({ action: z.enum(Object.keys(FOCUS) as FocusAction[]), minutes }),
  run: (_, { action, minutes: length }) => ({
    said: FOCUS[action](length),
    device: { action, ...(length && { minutes: length }) },
  }),
})

export const startTodoFocus = tool({
  name: 'start_app_todo_focus',
  description: '在这台设备上为一件待办开始专注',
  input: z.object({ todoId: z.string(), minutes }),
  run({ world, userId }, { todoId, minutes: length }) {
    const { id, title } = findOwn(todosOf(world), userId, todoId, '待办')
    const said = `好，专注${quoted(title)}${length ? ` ${length} 分钟` : ''}。${IF_BUSY}`
    return { said, device: { todoId: id, ...(length && { minutes: length }) } }
  },
})

/**
 * The keys are the accepted input and also the words in the answer; only the number goes to the
 * device.
 */
const RATES = { 慢一点: -20, 正常: 0, 快一点: 25 }
type SpeechRate = keyof typeof RATES

export const setVoice = tool({
  name: 'set_app_voice_preferences',
  description: '设置这台设备朗读时的音色和语速',
  input: z.object({
    voiceId: z.enum(VOICES.map(({ id }) => id)).optional(),
    rate: z.enum(Object.keys(RATES) as SpeechRate[]).optional(),
  }),
  run(_, { voiceId, rate }) {
    const voice = VOICES.find(({ id }) => id === voiceId)
    // The tests look at `rate`, the label, and not at its number. So 正常 still counts as given, and
    // a `speechRate` of 0 reaches the device.
    const parts = [voice && `用「${voice.name}」`, rate && `语速${rate}`]
    return {
      said: `好，以后朗读${parts.filter(Boolean).join('，')}。`,
      device: { ...(voice && { voiceId, voiceName: voice.name }), ...(rate && { speechRate: RATES[rate] }) },
    }
  },
})
