import { Check, Sparkles, X } from 'lucide-react'
import { Link } from 'wouter'
import { chatHref } from '@/core/navigation/chatLinks'
import { Button } from '@/ui/form/Button'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import type { TeamDiscussion } from './useGoalTeam'

const MAX_ACTIONS = 4

interface TeamDiscussionResultProps {
  goalId: string
  discussion: TeamDiscussion
  onClose: () => void
}

/** The result of the discussion that has just ended. */
export function TeamDiscussionResult({ goalId, discussion, onClose }: TeamDiscussionResultProps) {
  const { topic, resolution } = discussion
  return (
    <section aria-label="最新决议" className="mt-4 rounded-card bg-fill px-4 py-3 text-sm">
      <div className="flex items-center gap-2">
        <Sparkles size={16} aria-hidden className="shrink-0 text-primary" />
        <h4 className="min-w-0 grow font-semibold">{topic}</h4>
        <HeaderIconButton ariaLabel="关闭" title="关闭" onClick={onClose} className="-mr-2">
          <X className="size-4!" />
        </HeaderIconButton>
      </div>
      {resolution && (
        <>
          {resolution.summary && <p>{resolution.summary}</p>}
          {resolution.advice && <p className="mt-1 text-muted-foreground">{resolution.advice}</p>}
          <ul className="mt-2 grid gap-1">
            {resolution.actions?.slice(0, MAX_ACTIONS).map(({ title }, at) => (
              <li key={at} className="flex gap-2">
                <Check size={16} aria-hidden className="mt-0.75 shrink-0 text-primary" />
                {title}
              </li>
            ))}
          </ul>
        </>
      )}
      <Button asChild variant="link" size="sm" className="mt-1 -ml-2">
        <Link href={chatHref({ sessionId: `goal:${goalId}` })}>去聊天继续讨论</Link>
      </Button>
    </section>
  )
}
