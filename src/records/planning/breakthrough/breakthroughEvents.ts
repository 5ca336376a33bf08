export const BREAKTHROUGH_START_EVENT = 'breakthrough-start'
export const BREAKTHROUGH_SETTLED_EVENT = 'breakthrough-settled'

export interface BreakthroughStartDetail {
  todoId: string
  title: string
  goalId?: string | null
  goalTitle?: string
  overdueDays: number
  questions?: readonly unknown[]
}

export interface BreakthroughSettledDetail {
  todoId: string
  /** "confirmed" if small todos were created, "dismissed" if nothing has changed. */
  outcome: 'confirmed' | 'dismissed'
}

export const dispatchBreakthroughStart = (detail: BreakthroughStartDetail): boolean =>
  window.dispatchEvent(new CustomEvent(BREAKTHROUGH_START_EVENT, { detail }))

export const dispatchBreakthroughSettled = (detail: BreakthroughSettledDetail): boolean =>
  window.dispatchEvent(new CustomEvent(BREAKTHROUGH_SETTLED_EVENT, { detail }))
