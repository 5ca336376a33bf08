import { Folder, GripHorizontal, HardDrive, Play } from 'lucide-react'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { ATTACHMENT_KIND_LABELS } from '@/chat/cards/content/attachmentKindLabels'
import { attachmentKind } from '@/chat/engine/attachments/attachmentKinds'
import {
  mergeAttachmentEntries,
  type PendingDirectory,
  type PendingFile,
} from '@/chat/engine/attachments/pendingAttachments'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import type { FileProgress } from '../useDelivery'
import { DRIVE_KINDS } from './driveKinds'
import { TileRemoveButton } from './TileRemoveButton'
import { useTileDrag } from './useTileDrag'

interface PendingAttachmentStripProps {
  pending: ChatAttachments
  /** The attachments are being sent. Only the image that is being uploaded can still be removed. */
  isSending: boolean
  progress?: FileProgress | null
}

/** The attachments of the next message, as tiles that can be opened, removed and reordered. */
export function PendingAttachmentStrip({ pending, isSending, progress }: PendingAttachmentStripProps) {
  const { images, files, directories, references } = pending.waiting
  const strip = useRef<HTMLDivElement>(null)
  const entries = mergeAttachmentEntries(images, files)
  const ids = entries.map((entry) => (entry.kind === 'image' ? entry.image.id : entry.file.id))
  const count = ids.length + directories.length + references.length
  useLayoutEffect(() => {
    const element = strip.current!
    const mark = () => {
      // `data-takes-row` hides the companion if the tiles don't fit beside it. Measure without this attribute: while
      // the companion is hidden, the tiles have more space and would seem to fit.
      element.removeAttribute('data-takes-row')
      element.toggleAttribute('data-takes-row', element.scrollWidth > element.clientWidth)
    }
    mark()
    const sizes = new ResizeObserver(mark)
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [count])
  const drag = useTileDrag({
    strip,
    count: isSending ? 0 : ids.length,
    onMove: (from, to) => {
      const order = ids.filter((_, place) => place !== from)
      order.splice(to, 0, ids[from]!)
      pending.handleReorderPendingEntries(order)
    },
  })
  const stopOf = (id: string) => (progress?.id === id ? progress.stop : undefined)
  const preview = (url: string) => {
    if (drag.wasDragged()) return
    const urls = images.map((image) => image.url)
    useImageViewerStore.getState().open({ url, urls, index: urls.indexOf(url) })
  }
  return (
    <div
      ref={strip}
      role="group"
      aria-label="待发送的附件"
      aria-busy={isSending}
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      className="-mx-1 mb-1 flex [scrollbar-width:none] gap-2 overflow-x-auto overflow-y-hidden px-1 pt-2 pb-1 pointer-fine:[scrollbar-width:thin]"
    >
      {entries.map((entry, place) => (
        <div
          key={ids[place]}
          style={{ transform: `translateX(${drag.offsetOf(place)}px)` }}
          className={cn(
            'relative size-16 shrink-0 select-none [-webkit-touch-callout:none]',
            drag.isDragging(place) ? 'z-1 opacity-50' : 'transition-transform duration-fast',
          )}
          onPointerDown={isSending ? undefined : drag.handlePress(place)}
          onContextMenu={(event) => event.preventDefault()}
        >
          {entry.kind === 'image' ? (
            <button
              type="button"
              aria-label="查看待发送图片"
              onClick={() => preview(entry.image.url)}
              className="size-full overflow-hidden rounded-inner bg-fill"
            >
              <img
                src={entry.image.url || undefined}
                alt="待发送图片"
                draggable={false}
                onError={() => pending.sendAsFile(entry.image.id)}
                className="size-full object-cover"
              />
            </button>
          ) : (
            <>
              <FileTile file={entry.file} />
              {progress?.id === entry.file.id && progress.percent !== undefined && (
                <UploadBand file={entry.file.file} percent={progress.percent} />
              )}
            </>
          )}
          {entry.kind === 'image' && progress?.id === entry.image.id && (
            <span className="absolute inset-0 grid place-items-center rounded-inner bg-black/40 text-white">
              <Spinner label="正在上传" />
            </span>
          )}
          {!isSending && ids.length > 1 && (entry.kind === 'image' || entry.file.previewUrl) && (
            <GripHorizontal
              size={16}
              aria-hidden
              className="pointer-events-none absolute right-1 bottom-0 text-white drop-shadow"
            />
          )}
          {(!isSending || stopOf(ids[place]!)) && (
            <TileRemoveButton
              label={entry.kind === 'image' ? '移除图片' : '移除附件'}
              onRemove={isSending ? stopOf(ids[place]!)! : () => pending.remove(ids[place]!)}
            />
          )}
        </div>
      ))}
      {directories.map((folder) => (
        <div key={folder.id} className="relative size-16 shrink-0">
          <FolderTile folder={folder} />
          {!isSending && <TileRemoveButton label="移除文件夹" onRemove={() => pending.remove(folder.id)} />}
        </div>
      ))}
      {references.map((item) => (
        <div key={item.fileId} className="relative size-16 shrink-0">
          <ReferenceTile item={item} />
          {!isSending && <TileRemoveButton label="移除引用" onRemove={() => pending.remove(item.fileId)} />}
        </div>
      ))}
    </div>
  )
}

const Tile = ({ title, children }: { title: string; children: ReactNode }) => (
  <div title={title} className="relative size-full overflow-hidden rounded-inner border border-border bg-card">
    {children}
  </div>
)

const NamedTile = ({
  title,
  name = title,
  icon,
  note,
}: {
  title: string
  name?: string
  icon: ReactNode
  note?: string
}) => (
  <Tile title={title}>
    <span className="flex size-full flex-col items-center justify-center gap-0.5 p-1">
      {icon}
      <span className={cn('w-full text-center text-2xs wrap-anywhere', note ? 'truncate' : 'line-clamp-2')}>
        {name}
      </span>
      {note && <span className="text-2xs whitespace-nowrap text-muted-foreground">{note}</span>}
    </span>
  </Tile>
)

function FolderTile({ folder: { name, fileCount, folderCount } }: { folder: PendingDirectory }) {
  const count = fileCount ? `${fileCount} 个文件` : folderCount ? `${folderCount} 个子文件夹` : '空文件夹'
  const icon = <Folder size={18} fill="currentColor" aria-hidden className="shrink-0 text-muted-foreground" />
  return <NamedTile title={`${name}（${count}）`} name={name} note={count} icon={icon} />
}

function ReferenceTile({ item }: { item: ReferencedMedia }) {
  const { type, filename, thumbnailUrl = type === 'image' ? item.url : undefined } = item
  const { label, icon: Icon } = DRIVE_KINDS[type]
  return (
    <Tile title={filename}>
      {thumbnailUrl ? (
        <img src={thumbnailUrl} alt="" draggable={false} className="size-full object-cover" />
      ) : (
        <Icon size={20} aria-hidden className="absolute inset-0 m-auto text-muted-foreground" />
      )}
      <span className="absolute top-0.5 left-0.5 flex items-center gap-0.5 rounded-full bg-overlay px-1 text-2xs">
        <HardDrive size={10} aria-hidden />
        网盘
      </span>
      <span className="absolute bottom-0.5 left-0.5 rounded-full bg-overlay px-1 text-2xs">{label}</span>
    </Tile>
  )
}

function FileTile({ file: { name, file, previewUrl } }: { file: PendingFile }) {
  const { label, icon: Icon } = ATTACHMENT_KIND_LABELS[attachmentKind(file)]
  if (!previewUrl)
    return (
      <NamedTile title={name} icon={<Icon size={18} aria-label={label} className="shrink-0 text-muted-foreground" />} />
    )
  return (
    <Tile title={name}>
      <video src={`${previewUrl}#t=0.1`} muted playsInline preload="metadata" className="size-full object-cover" />
      <Play size={18} fill="white" aria-hidden className="absolute inset-0 m-auto text-white drop-shadow" />
      <span className="absolute bottom-0.5 left-1 text-2xs text-white drop-shadow">{label}</span>
    </Tile>
  )
}

/** The upload progress of a file, at the lower edge of its tile. */
const UploadBand = ({ file, percent }: { file: File; percent: number }) => (
  <span className="absolute inset-x-0 bottom-0 flex justify-between overflow-hidden rounded-b-inner bg-card px-1 pb-0.5 text-2xs tabular-nums">
    <span>{ATTACHMENT_KIND_LABELS[attachmentKind(file)].label}</span>
    <span>{percent}%</span>
    <span
      className="absolute bottom-0 left-0 h-0.5 bg-primary transition-[width] duration-200"
      style={{ width: `${percent}%` }}
    />
  </span>
)
