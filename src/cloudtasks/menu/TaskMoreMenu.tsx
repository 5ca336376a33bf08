import { Check, Coins, Ellipsis, FolderOpen, ShieldCheck, Sparkles, Trash2 } from 'lucide-react'
import { useDriveViewMode } from '@/drive/files/useDriveViewMode'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'

/** The sheets that the menu opens. */
export type TaskSheet = 'skills' | 'permissions' | 'credits' | 'delete'

interface TaskMoreMenuProps {
  /** The files are shown instead of the conversation. */
  showsFiles: boolean
  /** Number of files of the latest round. */
  fileCount: number
  /** False while the task is running. */
  canDelete: boolean
  onToggleFiles: () => void
  onOpen: (sheet: TaskSheet) => void
}

/** The menu of a task's page: files, skills, settings, credits and deletion. */
export function TaskMoreMenu({ showsFiles, fileCount, canDelete, onToggleFiles, onOpen }: TaskMoreMenuProps) {
  const { viewMode, setViewMode } = useDriveViewMode()
  const count = fileCount > 99 ? '99+' : fileCount
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
        <Ellipsis />
        {fileCount > 0 && (
          <span className="absolute -top-0.5 -right-0.5 grid h-4.5 min-w-4.5 place-items-center rounded-full bg-fill px-1 text-2xs tabular-nums">
            {count}
          </span>
        )}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-44">
        <DropdownMenuItem role="menuitemcheckbox" aria-checked={showsFiles} onSelect={onToggleFiles}>
          <FolderOpen aria-hidden />
          <span className="grow">工作空间</span>
          {fileCount > 0 && <span className="text-xs text-muted-foreground tabular-nums">{count}</span>}
          {showsFiles && <Check aria-hidden className="text-primary" />}
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={() => onOpen('skills')}>
          <Sparkles aria-hidden />
          任务技能
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={() => onOpen('permissions')}>
          <ShieldCheck aria-hidden />
          任务设置
        </DropdownMenuItem>
        {showsFiles && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuLabel>产物布局</DropdownMenuLabel>
            <DropdownMenuRadioGroup
              aria-label="产物布局"
              value={viewMode}
              onValueChange={(mode) => setViewMode(mode as typeof viewMode)}
            >
              <DropdownMenuRadioItem value="grid">网格</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="list">列表</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
            <DropdownMenuSeparator />
          </>
        )}
        <DropdownMenuItem onSelect={() => onOpen('credits')}>
          <Coins aria-hidden />
          积分记录
        </DropdownMenuItem>
        {canDelete && (
          <DropdownMenuItem variant="destructive" onSelect={() => onOpen('delete')}>
            <Trash2 aria-hidden />
            删除任务
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
