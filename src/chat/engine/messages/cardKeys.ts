import type { ChatCardData } from '../cards/types'

interface CardTodo {
  id?: string
  title?: string
  date?: string
  completed?: boolean
  estimatedSeconds?: number
  goalId?: string
  goalTitle?: string
}

/** Identifies a todo card by its content, because a list of todos has no id. */
export function todoCardSignature(card: ChatCardData): string {
  const todos = (card.todos as CardTodo[] | undefined) ?? []
  const rows = todos.map((todo) => [
    todo.id,
    todo.title,
    todo.date,
    todo.completed ? '1' : '0',
    todo.estimatedSeconds ?? '',
    todo.goalId ?? '',
    todo.goalTitle ?? '',
  ])
  return `todo:${(card.anchorDate as string | undefined) ?? ''}:${JSON.stringify(rows)}`
}

export const todoCardAnchorKey = (card: ChatCardData): string => (card.anchorDate as string | undefined) || 'latest'

/** Two cards with the same key show the same record. */
export function cardIdentityKey(card: ChatCardData | undefined): string | undefined {
  // Team cards have a discussion id instead of an id, and meditation cards an exercise id.
  const id = card?.id ?? card?.discussionId ?? card?.exerciseId
  if (card?.type && id) return `${card.type}:${id as string}`
  return card?.type === 'todo' ? todoCardSignature(card) : undefined
}
