import { CirclePause, CirclePlay, Ellipsis, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import type { OpenGoal } from './useGoalDetailScreen'

interface GoalActionMenuProps {
  screen: OpenGoal
  /** Called after the goal was moved to the trash. */
  onDeleted: () => void
}

export function GoalActionMenu({ screen, onDeleted }: GoalActionMenuProps) {
  const { goal, editor, isEditing, isPaused, isDeleting } = screen
  const [isAsking, setAsking] = useState(false)
  const remove = async () => {
    const isDeleted = await editor.delete()
    setAsking(false)
    if (isDeleted) onDeleted()
  }
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          data-keep-clear
          aria-label="更多操作"
          title="更多操作"
          className={HEADER_ICON_BUTTON_CLASS}
        >
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {/* In edit mode, the user needs this item to stop editing. So it stays, even if another device has completed
              or paused the goal. */}
          {(isEditing || (!goal.completedDate && !isPaused)) && (
            <DropdownMenuItem onSelect={editor.toggleEditing}>
              <Pencil aria-hidden />
              {isEditing ? '完成编辑' : '编辑'}
            </DropdownMenuItem>
          )}
          {goal.isActive && !goal.completedDate && (
            <DropdownMenuItem onSelect={() => void editor.pause()}>
              <CirclePause aria-hidden />
              暂停
            </DropdownMenuItem>
          )}
          {isPaused && (
            <DropdownMenuItem onSelect={() => void editor.resume()}>
              <CirclePlay aria-hidden />
              恢复
            </DropdownMenuItem>
          )}
          <DropdownMenuItem variant="destructive" onSelect={() => setAsking(true)}>
            <Trash2 aria-hidden />
            删除
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <DeleteConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        isDeleting={isDeleting}
        title="删除目标"
        description="确定要删除这个目标吗？删除后目标将移至回收站，30天内可恢复。"
        onConfirm={() => void remove()}
      />
    </>
  )
}
