import { ChevronDown, Lightbulb, LoaderCircle, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE } from '@/chat/cards/CardParts'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import { formatDurationText } from '@/core/text/dateTexts'
import type { ProjectTurn } from '@/services/projectTurns'
import { cn } from '@/ui/cn'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { JobActivityItemRow } from '../../rounds/RoundActivitySheet'

/** Shows one turn as a single line. A tap opens its steps. */
export function TurnFeed({ turn }: { turn: ProjectTurn }) {
  const [isOpen, setIsOpen] = useState(false)
  const { status, round, activity } = turn
  const items = activity?.items ?? []
  const total = activity?.step ?? 0
  const isRunning = status === 'running'
  const time = useTimeLabel(turn)
  const label = isRunning ? '正在思考 / 执行' : status === 'queued' ? '排队中' : '思考过程'
  const thought = items.filter(({ kind }) => kind === 'think').at(-1)
  const Icon = isRunning ? LoaderCircle : Sparkles
  if (!items.length) return null
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-label={[label, `共 ${items.length} 步`, time].filter(Boolean).join('，')}
        onClick={() => setIsOpen(true)}
        className="w-full rounded-card border border-border p-3 text-left text-sm hover:border-primary-line"
      >
        <span className="flex items-center gap-2">
          <Icon
            size={18}
            aria-hidden
            className={cn('shrink-0', isRunning ? 'animate-spin text-primary' : 'text-muted-foreground')}
          />
          <span className="shrink-0 font-semibold">{label}</span>
          <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground tabular-nums">
            {[`${items.length} 步`, time].filter(Boolean).join(' · ')}
          </span>
          <ChevronDown size={18} aria-hidden className={cn('shrink-0 text-muted-foreground', isOpen && 'rotate-180')} />
        </span>
        {thought && (
          <span className={cn(CARD_RULE, 'mt-2.5 flex gap-2 text-muted-foreground')}>
            <Lightbulb size={18} aria-hidden className="mt-0.5 shrink-0" />
            <span className="line-clamp-3">{thought.detail || thought.text}</span>
          </span>
        )}
      </button>
      <BottomSheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        title="思考过程"
        ariaLabel="思考过程"
        subtitle={[`第 ${round} 轮`, `${items.length} 步`, time].filter(Boolean).join(' · ')}
        className="max-h-[86dvh]"
      >
        <ol>
          {items.map(({ kind, text, detail, status: state }, at) => (
            <JobActivityItemRow
              key={at}
              item={{
                kind: kind === 'think' ? 'think' : 'tool',
                // A step without a tool gets the icon of a plan.
                tool: kind === 'step' ? 'plan' : undefined,
                text,
                detail: detail ?? undefined,
                status: state ?? undefined,
              }}
            />
          ))}
        </ol>
        {total > items.length && (
          <p className="text-xs text-muted-foreground">{`仅显示最近 ${items.length} 步（共 ${total} 步）`}</p>
        )}
      </BottomSheet>
    </>
  )
}

function useTimeLabel({ status, startedAt, createdAt, completedAt }: ProjectTurn): string | undefined {
  const isRunning = status === 'running'
  const start = startedAt || createdAt
  const elapsed = useElapsedText({ start, end: isRunning ? null : completedAt, running: isRunning })
  if (isRunning) return elapsed ? `耗时 ${elapsed}` : undefined
  if (!completedAt) return undefined
  const ms = Date.parse(completedAt) - Date.parse(startedAt ?? '')
  return `耗时 ${ms > 0 ? formatDurationText(ms / 1000) : (elapsed ?? '—')}`
}
