import { toast } from 'sonner'
import { beforeEach, expect, test, vi } from 'vitest'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { CountdownStore } from '@/records/planning/focus/CountdownStore'
import { TodosApi } from '@/services/TodosApi'
import type { ReplyMessage } from '../types'
import { runDeviceToolAction } from './deviceActions'
import { handleToolResult } from './handleToolResult'

const info = vi.spyOn(toast, 'info')
const error = vi.spyOn(toast, 'error')
const timer = () => CountdownStore.getState()

beforeEach(() => {
  info.mockClear()
  timer().restart()
  localStorage.setItem('token', 't')
})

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
])('%s %o says %s', async (name, args, message) => {
  useAudioPlayerStore.setState({ current: { id: 'a', url: 'blob:a', filename: 'a' }, playlist: [] })
  await runDeviceToolAction(name, args)
  expect(info.mock.calls.map(([text]) => text)).toEqual(message ? [message] : [])
  expect(timer().active).toBe(message === '已开始专注')
})

test('a todo that cannot be loaded is a failure; after a sign-out nothing starts', async () => {
  vi.spyOn(TodosApi, 'getById').mockRejectedValueOnce(new Error('404'))
  await runDeviceToolAction('start_app_todo_focus', { todoId: 'walk' })
  expect(error).toHaveBeenCalledWith('当前设备没有完成该操作')
  vi.spyOn(TodosApi, 'getById').mockImplementationOnce(async (id) => {
    localStorage.removeItem('token')
    return { id, title: '散步' } as never
  })
  await runDeviceToolAction('start_app_todo_focus', { todoId: 'walk' })
  expect(timer().active).toBe(false)
})

test('outcomes change the reply', () => {
  let reply = { content: '好', savedFinanceIds: [], pendingImage: {} } as unknown as ReplyMessage
  const handle = {
    change: (next: (now: ReplyMessage) => ReplyMessage) => void (reply = next(reply)),
    onComplexTaskStarted: vi.fn(),
  }
  const financeCard = { type: 'finance', id: 'f' }
  for (const name of ['create_finance_record', 'create_finance_record'])
    handleToolResult({ name, result: { success: true, financeCard } }, handle)
  expect(reply.savedFinanceIds).toEqual(['f'])
  handleToolResult({ name: 'generate_image', result: { success: false } }, handle)
  expect(reply.pendingImage).toBeUndefined()
  handleToolResult({ name: 'create_diary', error: '没有权限' }, handle)
  expect(reply.content).toBe('❌ 没有权限')
  handleToolResult({ name: 'run_complex_task' }, handle)
  expect(handle.onComplexTaskStarted).toHaveBeenCalled()
})
