import { useState } from 'react'
import type { Milestone } from '@/services/MilestonesApi'
import { Button } from '@/ui/form/Button'
import { VelmorineTrack } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { MilestoneCard } from './MilestoneCard'
import { MilestoneEditor } from './MilestoneEditor'
import { useStarTrack } from './useStarTrack'

/** "星轨": the user's milestones. */
export function StarTrack() {
  const [edited, setEdited] = useState<Milestone | 'new'>()
  return (
    <>
      <Track onEdit={setEdited} />
      {/* Rendered outside the list. Otherwise the user's input would be lost when the list fails or reloads. */}
      {edited && (
        <MilestoneEditor
          key={edited === 'new' ? 'new' : edited.id}
          node={edited === 'new' ? undefined : edited}
          onClose={() => setEdited(undefined)}
        />
      )}
    </>
  )
}

function Track({ onEdit }: { onEdit: (milestone: Milestone | 'new') => void }) {
  const { track, hasFailed, retry, isDistilling, distil, isRemoving, remove } = useStarTrack()
  if (hasFailed) return <LoadFailed title="星轨加载失败，请稍后重试" message="" onRetry={retry} className="pt-16" />
  if (!track)
    return (
      <div role="status" aria-label="正在加载星轨" className="grid gap-stack pt-14 pl-5.5">
        <Skeleton className="h-33 rounded-card" />
        <Skeleton className="h-33 rounded-card" />
      </div>
    )
  const { items, total } = track
  const create = () => onEdit('new')
  return (
    <>
      <header className="flex min-h-10 flex-wrap items-center justify-end gap-2 pb-3">
        <p className="grow basis-32 pl-1 text-xs text-muted-foreground tabular-nums">
          {total > 0 ? `已提炼 ${total} 个星轨节点` : '从你的记录里提炼出值得记住的关键节点'}
        </p>
        <div className="flex gap-2">
          <Button variant="secondary" size="sm" className="font-normal" onClick={create}>
            新建节点
          </Button>
          <Button
            variant="secondary"
            size="sm"
            className="font-normal"
            busy={isDistilling}
            onClick={() => void distil()}
          >
            {isDistilling ? '提炼中…' : '重新提炼'}
          </Button>
        </div>
      </header>
      {items.length ? (
        <ol className="star-rail">
          {items.map((item) => (
            <MilestoneCard
              key={item.id}
              item={item}
              isLocked={isRemoving}
              onEdit={onEdit}
              onDelete={(id) => void remove(id)}
            />
          ))}
        </ol>
      ) : (
        <EmptyState
          icon={VelmorineTrack}
          title="还没有星轨"
          hint={'写下更多随记、日记，或完成目标与待办\n管家会从记录里提炼值得记住的节点，也可以自己新建'}
          className="pt-12 [&_p]:max-w-80 [&_p]:whitespace-pre-line"
          action={
            <span className="flex gap-3">
              <Button variant="secondary" onClick={create}>
                新建节点
              </Button>
              <Button variant="secondary" busy={isDistilling} onClick={() => void distil()}>
                {isDistilling ? '正在提炼…' : '提炼星轨'}
              </Button>
            </span>
          }
        />
      )}
    </>
  )
}
