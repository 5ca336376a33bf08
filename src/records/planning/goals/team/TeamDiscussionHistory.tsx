import { ChevronDown, ChevronRight } from 'lucide-react'
import { useRef, useState } from 'react'
import { formatDateKey } from '@/core/text/dateTexts'
import { GoalsApi } from '@/services/GoalsApi'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'
import { TeamDiscussionDetail } from './TeamDiscussionDetail'
import { fail, type ListedDiscussion, type TeamDiscussion } from './useGoalTeam'

interface TeamDiscussionHistoryProps {
  goalId: string
  discussions: readonly ListedDiscussion[]
}

const STATES: Readonly<Record<string, string>> = { accepted: '已采纳', pending: '待确认' }

/** The list of earlier discussions, which can be expanded one at a time. */
export function TeamDiscussionHistory({ goalId, discussions }: TeamDiscussionHistoryProps) {
  const [isOpen, setOpen] = useState(false)
  const [openId, setOpenId] = useState<string>()
  const [detail, setDetail] = useState<TeamDiscussion>()
  const wantedId = useRef<string>(undefined)

  const toggle = async (id: string) => {
    const next = id === openId ? undefined : id
    wantedId.current = next
    setOpenId(next)
    setDetail(undefined)
    if (!next) return
    try {
      const loaded = await GoalsApi.getTeamDiscussion<TeamDiscussion>(goalId, next)
      // Another discussion may have been opened meanwhile.
      if (wantedId.current === next) setDetail(loaded)
    } catch (failure) {
      fail('加载决议详情失败', '加载决议详情失败', failure)
      if (wantedId.current === next) setOpenId(undefined)
    }
  }

  return (
    <div className="mt-2 text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-touch w-full items-center justify-between text-muted-foreground pointer-fine:min-h-9"
      >
        已合作 {discussions.length} 次
        <ChevronRight size={18} aria-hidden className={cn(isOpen && 'rotate-90')} />
      </button>
      {isOpen && (
        <ul>
          {discussions.map(({ id, topic, status, createdAt }) => (
            <li key={id} className="border-t border-border">
              <button
                type="button"
                title="查看决议详情"
                aria-expanded={id === openId}
                onClick={() => void toggle(id)}
                className="flex min-h-touch w-full items-center gap-2.5 py-2 text-left"
              >
                <span className="min-w-0 grow truncate">{topic}</span>
                <span
                  className={cn(
                    'shrink-0 rounded-full px-2 py-0.5 text-xs',
                    status === 'accepted' ? 'bg-success-soft text-success' : 'bg-warning-soft text-warning',
                  )}
                >
                  {STATES[status] ?? status}
                </span>
                <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{formatDateKey(createdAt)}</span>
                <ChevronDown
                  size={16}
                  aria-hidden
                  className={cn('shrink-0 text-muted-foreground', id === openId && 'rotate-180')}
                />
              </button>
              {id === openId && (detail ? <TeamDiscussionDetail discussion={detail} /> : <Spinner className="mb-3" />)}
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
