import { Check } from 'lucide-react'
import { useState } from 'react'
import {
  mergeReferences,
  toReferencedMedia,
  toReferencedPage,
  type ReferencedMedia,
} from '@/chat/engine/attachments/referencedMedia'
import { formatFileSize } from '@/core/text/formatFileSize'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { driveApi } from '@/services/driveApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { DRIVE_KINDS } from './driveKinds'

interface DrivePickerSheetProps {
  onClose: () => void
  /** In the order in which they were chosen. */
  onConfirm: (items: ReferencedMedia[]) => void
}

const PAGE_SIZE = 24

/** Everything in the drive in one list, the newest first, to be spoken of in a message. */
export function DrivePickerSheet({ onClose, onConfirm }: DrivePickerSheetProps) {
  const [pages, setPages] = useState(1)
  const [chosen, setChosen] = useState<ReferencedMedia[]>([])
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: ['drive', 'picker', { pages }],
    schema: 1,
    fetcher: async () => {
      const [files, webPages] = await Promise.all([driveApi.listAll(1, pages * PAGE_SIZE), driveApi.listWebPages()])
      return {
        items: [...files.items.map(toReferencedMedia), ...webPages.map(toReferencedPage)],
        hasMore: files.totalPages > 1,
      }
    },
  })
  const [shown, setShown] = useState(data)
  if (data && data !== shown) setShown(data)
  const toggle = (item: ReferencedMedia) =>
    setChosen((all) =>
      all.some(({ fileId }) => fileId === item.fileId)
        ? all.filter(({ fileId }) => fileId !== item.fileId)
        : mergeReferences(all, [item]),
    )
  const count = chosen.length

  return (
    <BottomSheet
      open
      onClose={onClose}
      title="从网盘选择"
      subtitle="引用网盘里的各种资源到对话，管家可直接使用"
      headerActions={count > 0 && <span className="text-sm text-muted-foreground">已选 {count} 项</span>}
      footer={
        <>
          <Button variant="outline" className="flex-1" onClick={onClose}>
            取消
          </Button>
          <Button
            className="flex-2"
            disabled={!count}
            onClick={() => {
              onConfirm(chosen)
              onClose()
            }}
          >
            确认{count > 0 && `(${count})`}
          </Button>
        </>
      }
    >
      {shown?.items.map((item) => (
        <DriveRow
          key={item.fileId}
          item={item}
          isChosen={chosen.some(({ fileId }) => fileId === item.fileId)}
          onToggle={() => toggle(item)}
        />
      ))}
      {shown?.hasMore && (
        <Button variant="ghost" className="w-full" busy={isRefreshing} onClick={() => setPages(pages + 1)}>
          更多
        </Button>
      )}
      {shown?.items.length === 0 && (
        <EmptyState icon={VelmorineDrive} title="网盘里还没有文件" hint="发送过的图片和文件都会在这里" />
      )}
      {!shown && isInitialLoading && [1, 2, 3, 4].map((row) => <Skeleton key={row} className="mb-2 h-13" />)}
      {!shown && !isInitialLoading && <LoadFailed onRetry={() => void refresh({ force: true })} />}
    </BottomSheet>
  )
}

interface DriveRowProps {
  item: ReferencedMedia
  isChosen: boolean
  onToggle: () => void
}

function DriveRow({ item, isChosen, onToggle }: DriveRowProps) {
  const { type, filename, size, thumbnailUrl = type === 'image' ? item.url : undefined } = item
  const { label, icon: Icon } = DRIVE_KINDS[type]
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onToggle}
      className="ui-control -mx-2 flex min-h-row w-[calc(100%+1rem)] items-center gap-3 rounded-control px-2 py-1.5 text-left hover:bg-fill"
    >
      {thumbnailUrl ? (
        <OfflineAwareImage
          src={thumbnailUrl}
          alt=""
          loading="lazy"
          placeholderSize="thumb"
          className="size-10 shrink-0 rounded-inner object-cover"
        />
      ) : (
        <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-fill">
          <Icon size={18} aria-hidden />
        </span>
      )}
      <span className="min-w-0 flex-1">
        <span className="block truncate text-sm">{filename}</span>
        <span className="block text-xs text-muted-foreground tabular-nums">
          {label}
          {size > 0 && ` · ${formatFileSize(size)}`}
        </span>
      </span>
      <span
        className={cn(
          'grid size-5 shrink-0 place-items-center rounded-full border border-input',
          isChosen && 'border-primary bg-primary text-primary-foreground',
        )}
      >
        {isChosen && <Check size={13} strokeWidth={3} aria-hidden />}
      </span>
    </button>
  )
}
