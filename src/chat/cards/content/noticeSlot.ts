import type { ReactNode } from 'react'
import type { ChatMessage } from '@/chat/engine/types'

type DrawNotice = (message: ChatMessage) => ReactNode

let draw: DrawNotice | undefined

/** Notices link to goals, tasks and habits, so their card comes from above; until then they are plain words. */
export function registerNotice(drawCard: DrawNotice): void {
  draw = drawCard
}

export const drawNotice: DrawNotice = (message) => draw?.(message)
