import { Folder } from 'lucide-react'
import { useState } from 'react'
import type { DriveFolder, DriveFolderListing } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Spinner } from '@/ui/page/Spinner'
import type { DriveSpace } from '../files/DriveSpace'
import { withFailureToast } from '../files/showFailureToast'
import { DriveBreadcrumb } from './DriveBreadcrumb'
import { useDriveFolders } from './useDriveFolders'

interface DriveMoveSheetProps {
  open: boolean
  onClose: () => void
  /** How many things are moved. */
  count: number
  /** The folder that is moved, if any. It can't be moved into itself or one of its subfolders. */
  movingFolder?: DriveFolder
  /** `null` is the top level. The sheet closes when the promise resolves. */
  onMove: (folderId: string | null) => Promise<unknown>
  space: DriveSpace
}

/** Lets the user choose a folder and moves the selected items there. */
export const DriveMoveSheet = ({ open, ...props }: DriveMoveSheetProps) => open && <OpenMoveSheet {...props} />

function OpenMoveSheet(props: Omit<DriveMoveSheetProps, 'open'>) {
  const { onClose, count, movingFolder, onMove, space } = props
  const [place, setPlace] = useState<string | null>(null)
  const { listing, isLoading, isGone } = useDriveFolders(space, place)
  if (isGone) setPlace(null)
  const { isBusy, run } = useBusy()
  const folders = listing?.folders.filter(({ id }) => id !== movingFolder?.id) ?? []

  const move = async () => {
    if (await run(() => withFailureToast('移动失败，请重试', onMove(place)))) onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title="移动到"
      description="选择目标文件夹"
      hasCloseButton={false}
      headerActions={<span className="pr-3 text-xs text-muted-foreground tabular-nums">已选 {count} 项</span>}
      className="data-[sheet-presentation=bottom]:h-[70dvh]"
      footer={
        <>
          <Button variant="secondary" className="flex-1" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button
            className="flex-2"
            busy={isBusy}
            disabled={!canGoTo(place, movingFolder, listing)}
            onClick={() => void move()}
          >
            移到这里
          </Button>
        </>
      }
    >
      <DriveBreadcrumb breadcrumb={listing?.breadcrumb ?? []} onNavigate={setPlace} rootLabel={space.name} />
      {folders.length > 0 ? (
        <div className="grid grid-cols-4 gap-2 pt-2">
          {folders.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              data-in-place
              onClick={() => setPlace(id)}
              className="grid min-w-0 justify-items-center gap-1 rounded-control px-1 py-3 text-xs hover:bg-fill"
            >
              <Folder aria-hidden className="size-8 fill-(--fill-hover) stroke-[1.25]" />
              <span className="max-w-full truncate">{name}</span>
            </button>
          ))}
        </div>
      ) : isLoading ? (
        <Spinner className="mx-auto my-10 text-muted-foreground" />
      ) : (
        <p className="py-10 text-center text-sm text-balance text-muted-foreground">
          当前目录下没有子文件夹，可直接移到这里
        </p>
      )}
    </BottomSheet>
  )
}

/**
 * Whether the selected items can be moved to the folder `place`. Files always can. A folder can't be moved into itself
 * or one of its subfolders. This can only be checked once the `listing` of `place` is loaded.
 */
export function canGoTo(place: string | null, folder?: DriveFolder, listing?: DriveFolderListing): boolean {
  if (!folder) return true
  if (!listing || listing.parentId !== place || place === folder.parentId) return false
  return place !== folder.id && !listing.breadcrumb.some(({ id }) => id === folder.id)
}
