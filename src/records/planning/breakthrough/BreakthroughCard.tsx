import { Mountain } from 'lucide-react'
import { useEffect, useState } from 'react'
import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useUnsentChanges } from '@/chat/cards/useUnsentChanges'
import { formatMonthDay } from '@/core/text/dateTexts'
import { TodosApi } from '@/services/TodosApi'
import { StatusBadge } from '@/ui/page/StatusBadge'
import {
  BREAKTHROUGH_SETTLED_EVENT,
  dispatchBreakthroughStart,
  type BreakthroughSettledDetail,
  type BreakthroughStartDetail,
} from './breakthroughEvents'

interface StuckTodo extends BreakthroughStartDetail {
  /** The day for which the todo was planned. */
  date: string
  reason?: string
  handled?: boolean
  completed?: boolean
}

const TODOS = { namespace: 'todos', withUnsentChanges: TodosApi.withUnsentChanges }

/** A todo that the user keeps postponing, with a button to split it into small steps. */
export function BreakthroughCard({ card: given, inChat }: ChatCardProps<StuckTodo>) {
  const card = useUnsentChanges(given, TODOS)
  const { todoId, title, goalId, goalTitle, overdueDays, date, reason, questions, handled, completed } = card
  const [isSettled, setSettled] = useState(false)
  useEffect(() => {
    const settle = (event: Event) => {
      const { detail } = event as CustomEvent<BreakthroughSettledDetail>
      if (detail.todoId === todoId && detail.outcome === 'confirmed') setSettled(true)
    }
    window.addEventListener(BREAKTHROUGH_SETTLED_EVENT, settle)
    return () => window.removeEventListener(BREAKTHROUGH_SETTLED_EVENT, settle)
  }, [todoId])
  const isDone = handled || isSettled
  const start = () =>
    dispatchBreakthroughStart({
      todoId,
      title,
      goalId,
      goalTitle,
      overdueDays,
      ...(questions?.length && { questions }),
    })
  if (card.deleted) return <MessageCardShell deleted inChat={inChat} />
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={<Mountain size={20} className="shrink-0 text-warning" aria-hidden />}
        title="卡点突破"
        mark={isDone && <StatusBadge tone="good">已突破</StatusBadge>}
      />
      <div>
        <p>{title}</p>
        <p className="text-xs text-muted-foreground tabular-nums">
          {goalTitle || '临时待办'} · 已逾期 {overdueDays} 天 · 原定 {formatMonthDay(date) || date}
        </p>
        {reason && <p className="mt-1 text-xs text-muted-foreground">{reason}</p>}
      </div>
      {isDone ? (
        <p className="text-xs text-muted-foreground">已突破，等你准备好再继续</p>
      ) : completed ? (
        <p className="text-xs text-muted-foreground">这条待办已完成</p>
      ) : (
        <CardStep onClick={start}>卡点突破</CardStep>
      )}
    </MessageCardShell>
  )
}
