import { Download, Share2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MessageCardShell } from '../../MessageCardShell'

interface FileCardProps {
  tile: ReactNode
  title: string
  /** The name of the file, if `title` is something else. */
  filename?: string
  details: ReactNode
  isOpen?: boolean
  onOpen?: () => void
  onShare?: () => void
  onDownload?: () => void
}

/** A file in a message, with buttons to share and download it. A click on the card opens it. */
export const FileCard = ({
  tile,
  title,
  filename = title,
  details,
  isOpen,
  onOpen,
  onShare,
  onDownload,
}: FileCardProps) => (
  <MessageCardShell
    inChat
    onClick={onOpen}
    openLabel={onShare || onDownload ? '打开' : undefined}
    className={cn(
      'flex w-80 max-w-full flex-wrap items-center gap-x-3',
      isOpen && 'border-primary-line bg-primary-soft',
    )}
  >
    {tile}
    <div title={filename} className="min-w-0 flex-[1_1_4rem]">
      <p className="truncate font-semibold">{title}</p>
      <p className="truncate text-xs text-muted-foreground tabular-nums">{details}</p>
    </div>
    {(onShare || onDownload) && (
      <div className="-mr-1.5 ml-auto flex shrink-0" onClick={(event) => event.stopPropagation()}>
        {onShare && (
          <HeaderIconButton ariaLabel="分享" title="分享" onClick={onShare}>
            <Share2 />
          </HeaderIconButton>
        )}
        {onDownload && (
          <HeaderIconButton ariaLabel="下载文件" title="下载文件" onClick={onDownload}>
            <Download />
          </HeaderIconButton>
        )}
      </div>
    )}
  </MessageCardShell>
)
