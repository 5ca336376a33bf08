import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { Button } from '@/ui/form/Button'
import { ChatCard } from '../../ChatCard'
import { MessageCardShell } from '../../MessageCardShell'
import { ChatSuggestionProps } from '../catalog/chatPropsSchemas'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { openNoteDraft } from './openNoteDraft'
import { TodoDraftSuggestion } from './TodoDraftSuggestion'

/** A next step that the assistant suggests. Nothing happens until the user presses its button. */
export function ChatSuggestion({ props }: UiElement<'ChatSuggestion'>) {
  const { success, data } = ChatSuggestionProps.safeParse(props)
  if (!success) return null
  switch (data.kind) {
    case 'relax':
      return <ChatCard card={data.exercise} inChat />
    case 'todo_review':
      return (
        <SuggestionCard
          title="先看看这几项待办"
          action="查看待办"
          onTake={() => appRouter.push(actionSegmentHref('todos'))}
        >
          <ul className="flex flex-col gap-1.5">
            {data.items.map(({ id, title, time }) => (
              <li key={id} className="flex items-baseline gap-2">
                {time && <time className="max-w-1/2 shrink-0 text-xs text-muted-foreground tabular-nums">{time}</time>}
                <span className="min-w-0">{title}</span>
              </li>
            ))}
          </ul>
        </SuggestionCard>
      )
    case 'habit':
      return (
        <SuggestionCard
          title="习惯打卡"
          action="打开习惯打卡"
          onTake={() => appRouter.push(`${actionSegmentHref('habits')}&habitId=${encodeURIComponent(data.habitId)}`)}
        >
          <p>{data.title}</p>
        </SuggestionCard>
      )
    case 'note_draft':
      return (
        <SuggestionCard title="随记草稿" action="打开随记草稿" onTake={() => openNoteDraft(data.text)}>
          <p className="line-clamp-4 whitespace-pre-line">{data.text}</p>
        </SuggestionCard>
      )
    case 'todo_draft':
      return <TodoDraftSuggestion text={data.text} date={data.date} />
  }
}

interface SuggestionCardProps {
  title: string
  action: string
  onTake: () => void
  children: ReactNode
}

const SuggestionCard = ({ title, action, onTake, children }: SuggestionCardProps) => (
  <MessageCardShell inChat className="flex flex-col gap-2.5">
    <p className="font-semibold">{title}</p>
    {children}
    <Button variant="secondary" className="min-h-touch self-start" onClick={onTake}>
      {action}
    </Button>
  </MessageCardShell>
)
