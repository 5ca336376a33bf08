import { Plus, X } from 'lucide-react'
import { useRef } from 'react'
import { takesFiles } from '@/services/uploads/folders/readDroppedItems'
import { cn } from '@/ui/cn'
import { moveOnto, SortableList, useSortableItem } from '@/ui/lists/SortableList'
import { Spinner } from '@/ui/page/Spinner'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { DiaryImage } from '../../reading/DiaryImage'
import { openDiaryPhotos, withoutDeletedPhotos } from '../../reading/diaryPhotos'
import type { DiaryFormPhoto } from '../diaryForm'
import { takePhotos } from '../text/clipboard'

interface DiaryPhotoStripProps {
  photos: readonly DiaryFormPhoto[]
  onChange: (photos: DiaryFormPhoto[]) => void
  /** The number of photos that are being uploaded. */
  uploading: number
  onPick: (files: File[]) => void
}

/** Shows the photos of a diary. The user can add, remove and sort them. */
export function DiaryPhotoStrip({ photos, onChange, uploading, onPick }: DiaryPhotoStripProps) {
  const picker = useRef<HTMLInputElement>(null)
  // Removes the photos that were deleted in the viewer. `seen` are the photos that it has shown, `left` those that still
  // exist. Photos that were added meanwhile are in neither list, and stay.
  const { dropDeleted } = useStableHandlers({
    dropDeleted: (seen: readonly DiaryFormPhoto[], left: readonly DiaryFormPhoto[]) =>
      onChange(photos.filter(({ id }) => !seen.some((each) => each.id === id) || left.some((each) => each.id === id))),
  })
  const find = (id: string) => photos.find((photo) => photo.id === id)!
  return (
    <div
      className="grid grid-cols-[repeat(auto-fill,minmax(3rem,1fr))] gap-2 tablet:grid-cols-[repeat(auto-fill,minmax(4.25rem,1fr))]"
      onDragOver={(event) => {
        if (takesFiles(event)) event.dataTransfer.dropEffect = 'copy'
      }}
      onDrop={(event) => takesFiles(event) && takePhotos(event.dataTransfer, onPick)}
    >
      <SortableList
        isGrid
        ids={photos.map(({ id }) => id)}
        onMove={(id, onto) => onChange(moveOnto(photos, find(id), find(onto)))}
      >
        {photos.map((photo, at) => (
          <PhotoTile
            key={photo.id}
            photo={photo}
            label={`图片 ${at + 1}`}
            onOpen={() =>
              void openDiaryPhotos(
                photos,
                at,
                () => void withoutDeletedPhotos(photos).then((left) => dropDeleted(photos, left)),
              )
            }
            onRemove={() => onChange(photos.filter(({ id }) => id !== photo.id))}
          />
        ))}
      </SortableList>
      {Array.from({ length: uploading }, (_, at) => (
        <span
          key={at}
          role="status"
          aria-label="图片上传中"
          className="grid aspect-square place-items-center rounded-inner bg-fill"
        >
          <Spinner />
        </span>
      ))}
      <button
        type="button"
        aria-label="添加图片"
        onClick={() => picker.current?.click()}
        className="ui-control grid aspect-square place-items-center rounded-inner bg-fill text-muted-foreground hover:bg-fill-hover"
      >
        <Plus size={24} aria-hidden />
      </button>
      <input
        ref={picker}
        type="file"
        accept="image/*"
        multiple
        hidden
        onChange={(event) => {
          onPick(Array.from(event.target.files ?? []))
          event.target.value = ''
        }}
      />
    </div>
  )
}

interface PhotoTileProps {
  photo: DiaryFormPhoto
  label: string
  onOpen: () => void
  onRemove: () => void
}

function PhotoTile({ photo, label, onOpen, onRemove }: PhotoTileProps) {
  const { item, handle, isDragging } = useSortableItem(photo.id)
  return (
    <div {...item} className={cn('group relative aspect-square', isDragging && 'z-float shadow-raised')}>
      <button
        type="button"
        {...handle}
        title="拖动排序"
        onClick={onOpen}
        className="block size-full touch-manipulation overflow-hidden rounded-inner select-none"
      >
        <DiaryImage
          imageId={photo.id}
          url={photo.url}
          alt={label}
          draggable={false}
          className="size-full min-h-0 object-cover"
        />
      </button>
      <button
        type="button"
        aria-label={`移除${label}`}
        onClick={onRemove}
        className={cn(
          'absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full bg-black/55 text-white',
          // The touch area is hardly larger than the button. Otherwise it would take taps that are meant for the small
          // photo.
          'after:absolute after:-inset-1',
          'pointer-fine:opacity-0 pointer-fine:group-focus-within:opacity-100 pointer-fine:group-hover:opacity-100',
        )}
      >
        <X size={12} aria-hidden />
      </button>
    </div>
  )
}
