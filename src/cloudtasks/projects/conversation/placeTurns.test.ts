import type { ChatMessage } from '@/chat/engine/types'
import { readTurn } from '@/services/projectTurns'
import { placeTurns } from './placeTurns'

const turn = (id: string, round: number, status: string) =>
  readTurn({ id, round, status, activity: { items: [{ text: '读文件' }] } })

test('a turn is shown once, before its first message; of the turns without messages, the latest active one comes last', () => {
  const turns = [turn('a_1', 1, 'done'), turn('b', 2, 'done'), turn('c', 3, 'running'), turn('d', 4, 'queued')]
  const messages = ['ptev_a_1_1', 'ptev_a_1_2', 'ptev_b', 'said'].map((id) => ({ id }) as ChatMessage)
  const { before, tail } = placeTurns(turns, messages)
  expect(Object.entries(before).map(([id, placed]) => [id, placed?.id])).toEqual([['ptev_a_1_1', 'a_1']])
  expect(tail?.id).toBe('d')
})
