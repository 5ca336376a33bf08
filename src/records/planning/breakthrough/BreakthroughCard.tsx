import { Mountain } from 'lucide-react'
import { useEffect, useState } from 'react'
import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { isNotFound } from '@/core/http/ApiError'
import { formatMonthDay } from '@/core/text/dateTexts'
import { TodosApi } from '@/services/TodosApi'
import { useBusy } from '@/ui/form/useBusy'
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
}

/** A todo that the user keeps postponing, with a button to split it into small steps. */
export function BreakthroughCard({ card, inChat }: ChatCardProps<StuckTodo>) {
  const { todoId, title, goalId, goalTitle, overdueDays, date, reason, questions, handled } = card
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
  const [outcome, setOutcome] = useState<string>()
  const { isBusy, run } = useBusy()
  const isOnView = useIsOnView()
  const start = async () => {
    let ended: string | undefined
    const look = async () => {
      ended = await readOutcome(todoId)
    }
    if (!(await run(look)) || !isOnView.current) return
    setOutcome(ended)
    if (ended) return
    dispatchBreakthroughStart({
      todoId,
      title,
      goalId,
      goalTitle,
      overdueDays,
      ...(questions?.length && { questions }),
    })
  }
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
      ) : outcome ? (
        <p role="status" className="text-xs text-muted-foreground">
          {outcome}
        </p>
      ) : (
        <CardStep busy={isBusy} onClick={() => void start()}>
          卡点突破
        </CardStep>
      )}
    </MessageCardShell>
  )
}

/**
 * Checks whether the todo was completed or deleted after the card was created. Returns a text that says so, or
 * undefined.
 */
async function readOutcome(todoId: string): Promise<string | undefined> {
  try {
    return (await TodosApi.getById(todoId)).completed ? '这条待办已完成' : undefined
  } catch (failure) {
    return isNotFound(failure) ? '这条待办已删除' : undefined
  }
}
