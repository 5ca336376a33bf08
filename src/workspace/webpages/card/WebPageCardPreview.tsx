import { GlobeX } from 'lucide-react'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'

interface WebPageCardPreviewProps {
  title: string
  isDeleted: boolean
  isLoading: boolean
  hasFailed: boolean
  screenshotUrl: string
  onScreenshotLoad: (width: number) => void
  onFullscreen: () => void
}

export function WebPageCardPreview(props: WebPageCardPreviewProps) {
  const { title, isDeleted, isLoading, hasFailed, screenshotUrl, onScreenshotLoad, onFullscreen } = props
  if (isDeleted)
    return (
      <p className="rounded-inner border border-dashed border-border p-4 text-center text-xs text-muted-foreground">
        网页已删除，可在回收站中恢复
      </p>
    )
  if (isLoading)
    return (
      <div className="grid aspect-video place-items-center rounded-inner bg-fill">
        <Spinner />
      </div>
    )
  if (hasFailed)
    return (
      <div className="grid justify-items-center gap-2 rounded-inner bg-fill p-4 text-muted-foreground">
        <GlobeX size={24} strokeWidth={1.25} aria-hidden />
        网页加载失败
        <Button variant="outline" size="sm" onClick={onFullscreen}>
          在新页面打开
        </Button>
      </div>
    )
  return (
    <button
      type="button"
      aria-label="查看完整内容" // the title is already in the card's header
      onClick={onFullscreen}
      className="relative block aspect-video w-full overflow-hidden rounded-inner bg-white"
    >
      {screenshotUrl ? (
        <OfflineAwareImage
          src={screenshotUrl}
          alt={title || 'AI 生成网页'}
          className="size-full object-cover object-top"
          onLoad={({ currentTarget }) => onScreenshotLoad(currentTarget.naturalWidth)}
        />
      ) : (
        <span role="status" className="absolute inset-0 grid place-items-center bg-fill text-xs text-muted-foreground">
          预览生成中...
        </span>
      )}
      <span aria-hidden className="absolute inset-x-0 top-1/2 bottom-0 bg-linear-to-b from-transparent to-black/60" />
      <span className="absolute bottom-3 left-1/2 -translate-x-1/2 rounded-full bg-black/55 px-3.5 text-xs leading-7 whitespace-nowrap text-white">
        查看完整内容
      </span>
    </button>
  )
}
