/*
 * Runs device tools by name, as the assistant would, and checks the messages and the focus timer.
 * The features are bound once for the whole file, while the timer and the token are reset before
 * each test.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { runDeviceTool } from '@/chat/engine/tools/deviceTools'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { CountdownStore } from '@/records/planning/focus/CountdownStore'
import { TodosApi } from '@/services/TodosApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { bindFeatures } from '../bindings'

/**
 * The spies record the calls and still let the real functions run.
 */
const info = vi.spyOn(earlyToast, 'info')
const error = vi.spyOn(earlyToast, 'error')
const timer = () => CountdownStore.getState()

beforeAll(bindFeatures)
beforeEach(() => {
  info.mockClear()
  timer().restart()
  // The last test removes the token, so it is set afresh each time.
  localStorage.setItem('token', 't')
})

// Minutes of 0, 2.5 and 181 start nothing, while 5 does. The name toString exists on every plain
// object, so that row checks that an inherited property is not taken for a tool.
test.each([
  ['control_app_focus', { action: 'start', minutes: 0 }, undefined],
  ['control_app_focus', { action: 'start', minutes: 2.5 }, undefined],
  ['control_app_focus', { action: 'start', minutes: 181 }, undefined],
  ['control_app_focus', { action: 'start', minutes: 5 }, '已开始专注'],
  ['control_app_focus', { action: 'resume' }, '当前没有暂停的专注计时'],
  ['set_app_voice_preferences', { voiceId: 'a', speechRate: 10 }, undefined],
  [
    'set_app_voice_preferences',
    { voiceId: 'a', voiceName: '知性', speechRate: 25 },
    '已设置音色「知性」、语速「快」，下次朗读生效',
  ],
  ['control_app_audio', { action: 'next' }, '播放列表里只有一首'],
  ['undo_app_theme_on_device', {}, '当前设备没有可撤销的换肤记录'],
  ['toString', {}, undefined],
])('%s with %o shows the message %s', async (name, args, message) => {
  useAudioPlayerStore.setState({ current: { id: 'a', url: 'blob:a', filename: 'a' }, playlist: [] })
  await runDeviceTool(name, args)
  // Compares the whole list, so an additional message fails the test as well.
  expect(info.mock.calls.map(([text]) => text)).toEqual(message ? [message] : [])
  expect(timer().active).toBe(message === '已开始专注')
})

test('a todo that cannot be loaded is reported as a failure, and after a sign-out no timer starts', async () => {
  vi.spyOn(TodosApi, 'getById').mockRejectedValueOnce(new Error('404'))
  await runDeviceTool('start_app_todo_focus', { todoId: 'walk' })
  expect(error).toHaveBeenCalledWith('当前设备没有完成该操作')
  vi.spyOn(TodosApi, 'getById').mockImplementationOnce(async (id) => {
    localStorage.removeItem('token')
    return { id, title: '散步' } as never
  })
  await runDeviceTool('start_app_todo_focus', { todoId: 'walk' })
  expect(timer().active).toBe(false)
})
