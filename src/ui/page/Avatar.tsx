import { useState } from 'react'
import { cn } from '../cn'
import { LazyImage } from './LazyImage'

const SIZES = { sm: 'size-8 text-sm', md: 'size-10 text-base', lg: 'size-12 text-base' }

interface AvatarProps {
  name: string
  src?: string | null
  size?: keyof typeof SIZES
  shape?: 'circle' | 'square'
  /** Shown if the name is empty. */
  fallback?: string
  className?: string
}

/**
 * The picture of a person or group, or else the first character of their name. Screen readers skip it, because the name
 * is shown beside it.
 */
export function Avatar({ name, src, size = 'md', shape = 'circle', fallback = '我', className }: AvatarProps) {
  const [failedSrc, setFailedSrc] = useState<string>()
  const look = cn(
    'grid shrink-0 place-items-center overflow-hidden bg-primary-soft font-semibold text-primary',
    shape === 'circle' ? 'rounded-full' : 'rounded-inner',
    SIZES[size],
    className,
  )
  if (src && src !== failedSrc)
    return <LazyImage src={src} onError={() => setFailedSrc(src)} className={cn(look, 'object-cover')} />
  return (
    <span aria-hidden className={look}>
      {Array.from(name.trim())[0] ?? fallback}
    </span>
  )
}
