import { List } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'wouter'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { addDays, monthNumber, weekdayOf } from '@/core/text/calendarDays'
import { formatDateKey, formatFullDateLabel, toLocalDateKey } from '@/core/text/dateTexts'
import { CalendarDay } from '@/records/planning/todos/calendar/CalendarDay'
import { moveTodoToDate } from '@/records/planning/todos/data/todoActions'
import { moveInGroups } from '@/records/planning/todos/list/groupTodos'
import { TodoDragArea } from '@/records/planning/todos/list/TodoDragArea'
import { TodoList } from '@/records/planning/todos/list/TodoList'
import { useTodoEditing } from '@/records/planning/todos/sheets/useTodoEditing'
import type { Todo } from '@/services/TodosApi'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useCardTodos } from './useCardTodos'

/** Returns `value` if it is a valid date (YYYY-MM-DD), otherwise today. */
function readAnchor(value: unknown): string {
  return typeof value === 'string' && value && formatDateKey(value) === value ? value : toLocalDateKey()
}

const labelOf = (day: string): string => `${formatFullDateLabel(day)} 周${weekdayOf(day)}`

/** Todos that the assistant has created or looked up, with the other todos of the same days. */
export function TodoCalendarCard({ card, inChat }: ChatCardProps) {
  const anchor = readAnchor(card.anchorDate)
  const [chosen, setChosen] = useState({ anchor, day: anchor })
  const day = chosen.anchor === anchor ? chosen.day : anchor
  const days = [-3, -2, -1, 0, 1, 2, 3].map((offset) => addDays(anchor, offset))
  const [todos, setTodos] = useCardTodos({
    items: card.todos,
    first: days[0]!,
    last: days[6]!,
    isSpecimen: card.isSpecimen === true,
  })
  const shown = todos.filter(({ date }) => date === day)
  const { handlers, sheets } = useTodoEditing({ todos })

  /** Sorts the todos in this card only. The new order isn't saved, because each goal has its own order of todos. */
  const drop = (todo: Todo, overId: string) => {
    const { order = [] } = moveInGroups([{ goalId: null, title: '', todos: shown }], todo, overId) ?? {}
    const others = todos.filter(({ date }) => date !== day)
    setTodos([...others, ...order.map((each, at) => ({ ...each, order: at }))])
  }
  return (
    <MessageCardShell inChat={inChat}>
      <div className="flex items-center justify-between gap-3 text-xs text-muted-foreground">
        行动 · 待办
        <Link
          href={actionSegmentHref('todos')}
          className={`${TOUCH_AREA} inline-flex items-center gap-1 hover:text-foreground`}
        >
          <List size={14} aria-hidden />
          查看待办
        </Link>
      </div>
      <p className="mt-2 font-semibold">
        {labelOf(anchor)}
        {day !== anchor && <span className="ml-2 text-xs font-normal text-muted-foreground">查看 {labelOf(day)}</span>}
      </p>
      <TodoDragArea
        todos={shown}
        onDrop={drop}
        onMoveToDate={(todo, date) => void moveTodoToDate(todo, date).catch(() => undefined)}
      >
        <div className="mt-2 grid grid-cols-7 text-center">
          {days.map((each) => (
            <div key={each} className="grid">
              <span aria-hidden className="text-2xs text-muted-foreground">
                {weekdayOf(each)}
              </span>
              <CalendarDay
                day={each}
                isSelected={each === day}
                label={monthNumber(each) === monthNumber(anchor) ? undefined : `${monthNumber(each)}月`}
                hasTodos={todos.some(({ date }) => date === each)}
                onSelect={(next) => setChosen({ anchor, day: next })}
              />
            </div>
          ))}
        </div>
        {shown.length ? (
          <TodoList todos={shown} handlers={handlers} showDragHandles />
        ) : (
          <p className="py-3 text-muted-foreground">{labelOf(day)}无待办</p>
        )}
      </TodoDragArea>
      {sheets}
    </MessageCardShell>
  )
}
