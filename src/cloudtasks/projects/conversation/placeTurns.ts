import type { ChatMessage } from '@/chat/engine/types'
import type { ProjectTurn } from '@/services/projectTurns'
import { isTurnActive } from '../turnTexts'

const EVENT = /^ptev_(.+)_/

/** Where each turn is shown: before its first message, or at the end if it is active and has no message yet. */
export function placeTurns(turns: readonly ProjectTurn[], messages: readonly ChatMessage[]) {
  const open = new Map(turns.filter(({ activity }) => activity?.items.length).map((turn) => [turn.id, turn]))
  const before: Partial<Record<string, ProjectTurn>> = {}
  for (const { id } of messages) {
    if (!open.size) break
    const turnId = EVENT.exec(id)?.[1] ?? ''
    const turn = open.get(turnId)
    if (turn) before[id] = turn
    open.delete(turnId)
  }
  const running = [...open.values()].filter(({ status }) => isTurnActive(status))
  const tail = running.reduce<ProjectTurn | undefined>(
    (best, turn) => (best && best.round >= turn.round ? best : turn),
    undefined,
  )
  return { before, tail }
}
