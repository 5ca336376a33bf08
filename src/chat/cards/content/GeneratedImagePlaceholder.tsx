import { Image, LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '@/ui/cn'

/** The aspect ratios (width / height) of the sizes that the assistant requests. */
const GENERATED_IMAGE_ASPECTS: Record<string, number> = {
  '1024x1024': 1,
  '1280x720': 16 / 9,
  '720x1280': 9 / 16,
  '864x1152': 0.75,
  '1152x864': 4 / 3,
}
const HEIGHT = 320

/** Reserves the space of a picture that is being generated. */
export function GeneratedImagePlaceholder({ size = '', className }: { size?: string; className?: string }) {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const start = Date.now()
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - start) / 1000)), 1000)
    return () => clearInterval(timer)
  }, [])
  const aspectRatio = GENERATED_IMAGE_ASPECTS[size] ?? 1
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label="正在生成图片"
      style={{ width: Math.round(HEIGHT * aspectRatio), aspectRatio, maxHeight: HEIGHT }}
      className={cn(
        'flex min-h-30 max-w-full flex-col items-center justify-center gap-1.5 text-sm text-muted-foreground',
        className,
      )}
    >
      <Image size={24} aria-hidden />
      <span className="flex items-center gap-1.5 text-foreground">
        <LoaderCircle size={14} aria-hidden className="animate-spin" />
        正在生成图片…
      </span>
      {/* With the role "timer", screen readers don't announce every second. */}
      <span role="timer" className="text-xs tabular-nums">
        {seconds >= 1 ? `已等待 ${seconds}s` : '通常需要 10–20 秒'}
      </span>
    </div>
  )
}
