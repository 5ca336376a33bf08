import { toast } from 'sonner'
import { getStoredToken } from '@/core/http/httpCore'
import { appLogger } from '@/core/log/appLogger'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { CountdownStore, DEFAULT_FOCUS_SECONDS, toCountdownSession } from '@/records/planning/focus/CountdownStore'
import { getTtsVoiceOptions, useTtsVoiceStore } from '@/services/speech'
import { TodosApi } from '@/services/TodosApi'
import { useThemeStore } from '@/shell/theme/themeStore'

/** What the assistant's tools do on this device. Each answers with a word for the user, or with none. */
type DeviceAction = (args: Record<string, unknown>) => string | undefined | Promise<string | undefined>

const ID = /^[\w-]+$/
const isId = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length <= longest && ID.test(value)
const isMinutes = (value: unknown): value is number | undefined =>
  value === undefined || (Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 180)

const speechRateLabel = (rate: number): string => (rate ? (rate < 0 ? '慢' : '快') : '正常')

function controlAudio({ action }: Record<string, unknown>): string | undefined {
  const { current, isPlaying, playlist, toggle, stop, playNext, playPrev } = useAudioPlayerStore.getState()
  if (!current) return '当前设备没有正在使用的播放器'
  switch (action) {
    case 'pause':
      if (isPlaying) toggle()
      return '已暂停播放'
    case 'resume':
      if (!isPlaying) toggle()
      return '已请求继续播放'
    case 'stop':
      stop()
      return '已停止播放'
    case 'next':
    case 'previous':
      if (playlist.length < 2) return '播放列表里只有一首'
      if (action === 'next') playNext()
      else playPrev()
      return '已切换曲目'
    default:
      return undefined
  }
}

async function controlFocus({ action, minutes }: Record<string, unknown>): Promise<string | undefined> {
  const timer = CountdownStore.getState()
  switch (action) {
    case 'start': {
      if (timer.active) return '当前有专注计时，继续或结束后再开始新的'
      if (!isMinutes(minutes)) return undefined
      const seconds = minutes === undefined ? DEFAULT_FOCUS_SECONDS : minutes * 60
      if (timer.phase === 'completed') timer.restart()
      timer.clearTodoBinding()
      timer.switchMode('free', seconds)
      timer.updateTime(seconds)
      timer.start()
      return '已开始专注'
    }
    case 'resume':
      if (timer.phase !== 'paused') return '当前没有暂停的专注计时'
      timer.start()
      return '已继续专注'
    case 'pause':
      if (timer.phase !== 'running') return '当前没有可以暂停的专注计时'
      timer.pause()
      return '已暂停专注'
    case 'stop':
      if (!timer.active) return '当前没有进行中的专注计时'
      await timer.stop()
      return '已结束专注'
    default:
      return undefined
  }
}

async function startTodoFocus({ todoId, minutes }: Record<string, unknown>): Promise<string | undefined> {
  if (!isId(todoId, 150) || !isMinutes(minutes)) return undefined
  const token = getStoredToken()
  if (!token) return '请登录后开始待办专注'
  const busy = () => CountdownStore.getState().active && '当前有专注计时，请先结束再开始新的'
  if (busy()) return busy() || undefined
  const todo = await TodosApi.getById(todoId)
  // Somebody else signed in meanwhile.
  if (getStoredToken() !== token || todo.id !== todoId) return undefined
  if (busy()) return busy() || undefined
  const { setSession, start } = CountdownStore.getState()
  setSession({
    ...toCountdownSession(todo),
    ...(minutes && { focusMode: 'countdown', estimatedSeconds: minutes * 60 }),
  })
  start()
  return `已开始「${todo.title}」的专注`
}

function setVoicePreferences({ voiceId, voiceName, speechRate }: Record<string, unknown>): string | undefined {
  if (voiceId !== undefined && !isId(voiceId, 80)) return undefined
  if (speechRate !== undefined && ![-20, 0, 25].includes(speechRate as number)) return undefined
  const { setVoiceId, setSpeechRate } = useTtsVoiceStore.getState()
  const done: string[] = []
  if (voiceId !== undefined) {
    setVoiceId(voiceId)
    done.push(typeof voiceName === 'string' && voiceName ? `音色「${voiceName}」` : '音色已更新')
  }
  if (speechRate !== undefined) {
    setSpeechRate(speechRate as number)
    done.push(`语速「${speechRateLabel(speechRate as number)}」`)
  }
  return done.length ? `已设置${done.join('、')}，下次朗读生效` : undefined
}

async function describeVoicePreferences(): Promise<string> {
  const { voiceId, speechRate } = useTtsVoiceStore.getState()
  const options = await getTtsVoiceOptions().catch(() => null)
  const named = (id?: string) => options?.voices.find((voice) => voice.id === id)?.name
  const name = named(voiceId) ?? named(options?.defaultVoiceId) ?? voiceId
  return `本机语音偏好为「${name}」，语速「${speechRateLabel(speechRate)}」`
}

const ACTIONS = new Map<string, DeviceAction>(
  Object.entries<DeviceAction>({
    control_app_audio: controlAudio,
    control_app_focus: controlFocus,
    start_app_todo_focus: startTodoFocus,
    set_app_voice_preferences: setVoicePreferences,
    show_app_voice_preferences: describeVoicePreferences,
    update_app_album_photo: async () => {
      await invalidateLocalFirst(['album', 'drive'])
      return undefined
    },
    undo_app_theme_on_device: () => {
      const { previous, undo } = useThemeStore.getState()
      if (!previous) return '当前设备没有可撤销的换肤记录'
      undo()
      return '已撤销本次换肤'
    },
  }),
)

/** Carries out what a tool asks of this device, and says so. It never fails. */
export async function runDeviceToolAction(name: string, data: unknown): Promise<void> {
  const action = ACTIONS.get(name)
  if (!action || !data || typeof data !== 'object') return
  try {
    const message = await action(data as Record<string, unknown>)
    if (message) toast.info(message)
  } catch (failure) {
    appLogger.error('[Chat] 设备操作失败', { name, error: String(failure) })
    toast.error('当前设备没有完成该操作')
  }
}
