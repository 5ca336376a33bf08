/*
 * Shows a page's title, creation time and Markdown description in a bottom sheet, with buttons for
 * downloading the page and copying the description. The parent controls whether the sheet is open
 * and supplies the download, while copying is handled here. The download button is disabled while
 * the page has no `html`.
 */
import { Download } from 'lucide-react'
import { appLogger } from '@/core/log/appLogger'
import { twoDigits } from '@/core/text/twoDigits'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import type { WebPage } from '@/services/WebPageApi'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { useBusy } from '@/ui/form/useBusy'
import { useCopied } from '@/ui/form/useCopied'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface WebPageInfoSheetProps {
  open: boolean
  onClose: () => void
  page: WebPage
  title: string
  onDownload: () => Promise<void>
}

/** The assistant's description of a web page that it generated. */
export function WebPageInfoSheet({ open, onClose, page, title, onDownload }: WebPageInfoSheetProps) {
  const { copied, copy } = useCopied({ markMs: 1500 })
  const { run } = useBusy()
  // A missing description becomes an empty text, which hides the copy button and shows 暂无介绍
  // instead.
  const { description = '' } = page
  const copyDescription = async () => {
    // Copies the Markdown source, not the rendered text. A falsy result counts as a failure and is
    // logged.
    if (!(await copy(description))) appLogger.warn('[WebPage] 复制描述失败')
  }
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title="网页介绍"
      className="max-h-[70dvh]"
      headerActions={
        <>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="下载网页"
            title="下载网页"
            disabled={!page.html}
            onClick={() => void run(onDownload, '下载失败，请重试')}
          >
            <Download size={18} aria-hidden />
          </Button>
          {description && (
            <Button variant="ghost" size="sm" aria-label="复制全部介绍" onClick={() => void copyDescription()}>
              <CopyIcon isCopied={!!copied} />
              {copied ? '已复制' : '复制'}
            </Button>
          )}
        </>
      }
    >
      <div className="mt-1 mb-4 rounded-inner bg-fill px-4 py-3">
        <h3 className="text-sm font-semibold">{title}</h3>
        <p className="mt-0.5 text-xs text-muted-foreground tabular-nums">{createdText(page.createdAt)}</p>
      </div>
      {description ? (
        <MarkdownRenderer content={description} />
      ) : (
        <p className="text-sm text-muted-foreground">暂无介绍</p>
      )}
    </BottomSheet>
  )
}

/**
 * Formats the time in the device's time zone. The sheet shows an empty line if the text is not a
 * valid date.
 */
function createdText(createdAt: string): string {
  const date = new Date(createdAt)
  // An invalid date does not throw but has NaN as its time. Without this check the line would
  // contain NaN.
  if (Number.isNaN(date.getTime())) return ''
  const [hour, minute] = [date.getHours(), date.getMinutes()].map(twoDigits)
  // Months count from 0, so March is 2 and is written as 3月.
  return `创建于 ${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日 ${hour}:${minute}`
}
