import { Download } from 'lucide-react'
import type { ComponentProps } from 'react'
import { toast } from 'sonner'
import { copyImageToClipboard } from '@/media/images/copyImageToClipboard'
import { downloadImage } from '@/media/images/downloadImage'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { useBusy } from '@/ui/form/useBusy'
import { useCopied } from '@/ui/form/useCopied'

/**
 * Buttons to copy and download a picture. They appear while the mouse is over its tile, which needs the class `group`.
 * On touch screens, the picture viewer has both actions.
 */
export function PictureHoverActions({ url }: { url: string }) {
  const { run } = useBusy()
  return (
    <span className="absolute right-2 bottom-2 flex gap-1 opacity-0 transition-opacity duration-fast group-hover:opacity-100 focus-within:opacity-100 [@media(hover:none)]:hidden">
      <CopyImageButton url={url} />
      <TileButton title="下载图片" onClick={() => void run(() => download(url))}>
        <Download size={16} aria-hidden />
      </TileButton>
    </span>
  )
}

async function download(url: string): Promise<void> {
  if ((await downloadImage(url)) === 'saved') toast.success('图片已下载')
}

function CopyImageButton({ url }: { url: string }) {
  const { copied, copy } = useCopied({ markMs: 1500, write: copyImageToClipboard })
  const press = async () => {
    if (!(await copy(url))) toast.error('复制失败，请重试')
  }
  return (
    <TileButton title={copied ? '已复制' : '复制图片'} onClick={() => void press()}>
      <CopyIcon isCopied={!!copied} />
    </TileButton>
  )
}

const TileButton = ({ onClick, ...rest }: ComponentProps<'button'>) => (
  <button
    type="button"
    aria-label={rest.title}
    className="grid size-8 place-items-center rounded-full bg-black/50 text-white"
    onClick={(event) => {
      event.stopPropagation()
      onClick?.(event)
    }}
    {...rest}
  />
)
