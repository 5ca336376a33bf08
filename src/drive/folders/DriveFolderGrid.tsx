import { EllipsisVertical, Folder, PenLine, Trash2 } from 'lucide-react'
import type { DriveFolder } from '@/services/driveApi'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '@/ui/menus/DropdownMenu'
import { formatFolderCounts } from './DriveFolderCard'
import type { DriveFolderActions } from './useDriveFolderEdits'

interface DriveFolderGridProps extends Pick<DriveFolderActions, 'onOpen' | 'onRename' | 'onDelete'> {
  folders: readonly DriveFolder[]
}

/** A grid of folders only, above the files. */
export const DriveFolderGrid = ({ folders, onOpen, onRename, onDelete }: DriveFolderGridProps) =>
  folders.length > 0 && (
    <div className="grid grid-cols-4 gap-2 pt-2 pb-1 md:grid-cols-5 lg:grid-cols-6">
      {folders.map((folder) => (
        <div key={folder.id} data-in-place className="group relative min-w-0">
          <button
            type="button"
            onClick={() => onOpen(folder)}
            className="grid w-full rounded-control bg-fill p-2.5 text-left text-xs hover:bg-fill-hover"
          >
            <Folder aria-hidden className="mb-2 size-6 stroke-[1.35]" />
            <span title={folder.name} className="truncate">
              {folder.name}
            </span>
            <span className="truncate text-2xs text-muted-foreground tabular-nums">{formatFolderCounts(folder)}</span>
          </button>
          {onRename && onDelete && (
            <DropdownMenu>
              <DropdownMenuTrigger
                aria-label={`${folder.name} 更多操作`}
                className="absolute top-0 right-0 grid h-11 w-9 place-items-center rounded-control text-muted-foreground transition-opacity duration-fast hover:text-foreground pointer-fine:not-focus-visible:not-aria-expanded:not-group-hover:opacity-0"
              >
                <EllipsisVertical size={16} aria-hidden />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <DropdownMenuItem onSelect={() => onRename(folder)}>
                  <PenLine aria-hidden />
                  重命名
                </DropdownMenuItem>
                <DropdownMenuItem variant="destructive" onSelect={() => onDelete(folder)}>
                  <Trash2 aria-hidden />
                  删除
                </DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          )}
        </div>
      ))}
    </div>
  )
