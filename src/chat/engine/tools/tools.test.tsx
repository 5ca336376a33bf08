import { expect, test, vi } from 'vitest'
import { useNavLayoutStore } from '@/shell/navigation/navLayout'
import type { ReplyMessage } from '../types'
import { handleToolResult } from './handleToolResult'

test('the results of tools change the reply', () => {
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
  const refresh = vi.spyOn(useNavLayoutStore.getState(), 'refresh').mockResolvedValue()
  handleToolResult({ name: 'update_navigation_layout', error: '没有权限' }, handle)
  expect(refresh).toHaveBeenCalled()
})
