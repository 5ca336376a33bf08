/*
 * Draws a web page as a button with picture, title, short description and creation time. The
 * picture comes from a hook that gets the page's token and screenshot address; until it returns
 * one, a placeholder is shown. The card also reads the detail pane's stack, to highlight itself
 * while its page is open there.
 */
import { AppWindow, Clock } from 'lucide-react'
import { formatDateTime } from '@/core/text/dateTexts'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { useWebPagePicture } from '@/previews/webpages/useWebPagePicture'
import type { WebPage } from '@/services/WebPageApi'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { cn } from '@/ui/cn'

interface WebPageThumbCardProps {
  item: WebPage
  onOpen: (page: WebPage) => void
}

/** A web page with its thumbnail. If there is none yet, the device creates it. */
export function WebPageThumbCard({ item, onOpen }: WebPageThumbCardProps) {
  // The empty default serves as the picture's alternative text. The visible title falls back to AI
  // 生成网页, also for a title that is itself empty.
  const { token, title = '' } = item
  const picture = useWebPagePicture(token, item.screenshotUrl)
  const isOpen = useDetailPaneStore(({ stack }) => {
    // Only the top entry counts, so a page further down the stack is not highlighted. With an
    // empty stack there is no entry, and the card stays unmarked.
    const entry = stack.at(-1)
    return entry?.kind === 'webpage' && entry.pageId === token
  })
  // The preview is cut to two lines, so Markdown signs are removed first. If no text remains, the
  // line is left out.
  const text = markdownToPlainText(item.description ?? '')
  return (
    <button type="button" aria-current={isOpen} onClick={() => onOpen(item)} className="block w-full text-left">
      <span
        className={cn(
          'grid aspect-3/4 w-full place-items-center overflow-hidden rounded-card border border-border bg-fill',
          isOpen && 'border-primary ring-1 ring-primary',
        )}
      >
        {picture ? (
          <OfflineAwareImage src={picture} alt={title} loading="lazy" className="size-full object-cover object-top" />
        ) : (
          <span className="grid justify-items-center gap-2 text-xs text-muted-foreground">
            <AppWindow size={24} strokeWidth={1.25} aria-hidden />
            生成缩略图...
          </span>
        )}
      </span>
      <span className="mt-2 block truncate px-1 text-sm font-semibold">{title || 'AI 生成网页'}</span>
      {text && <span className="mt-0.5 line-clamp-2 px-1 text-xs text-muted-foreground">{text}</span>}
      <span className="mt-1 flex items-center gap-1.5 px-1 text-2xs text-muted-foreground tabular-nums">
        <Clock size={12} aria-hidden />
        {formatDateTime(item.createdAt)}
      </span>
    </button>
  )
}
