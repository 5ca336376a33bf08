import { ImageOff, WifiOff } from 'lucide-react'
import type { CSSProperties } from 'react'
import { truncateText } from '@/core/text/plainText'
import { cn } from '@/ui/cn'

export type ImagePlaceholderSize = 'thumb' | 'card' | 'block'

export interface ImagePlaceholderProps {
  size?: ImagePlaceholderSize
  offline?: boolean
  loading?: boolean
  label?: string
  alt?: string
  title?: string
  className?: string
  style?: CSSProperties
}

const ICON_SIZES = { thumb: 16, card: 20, block: 26 }

const SHAPES = {
  thumb: '',
  card: 'flex-col gap-1 rounded-inner',
  block: 'my-2 min-h-[120px] w-full flex-col gap-2 rounded-inner',
}

/** Shown in place of a picture while it loads, or when it can't be loaded. */
export function ImagePlaceholder(props: ImagePlaceholderProps) {
  const { size = 'card', offline = false, loading = false, label, alt = '', title, className, style } = props
  const text = label ?? (offline ? '离线未缓存' : '图片无法加载')
  const name = loading ? '图片加载中' : alt ? `${text}：${truncateText(alt, 20, '')}` : text
  const Icon = offline ? WifiOff : ImageOff
  return (
    <span
      role="img"
      aria-label={name}
      title={title ?? (size === 'thumb' && !loading ? name : undefined)}
      style={style}
      className={cn(
        'inline-flex items-center justify-center overflow-hidden bg-fill text-xs text-muted-foreground',
        SHAPES[size],
        loading && 'animate-breathe',
        className,
      )}
    >
      {!loading && <Icon size={ICON_SIZES[size]} aria-hidden />}
      {!loading && size !== 'thumb' && text && <span className="max-w-full truncate px-2">{text}</span>}
    </span>
  )
}
