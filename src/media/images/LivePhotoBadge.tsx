import { cn } from '@/ui/cn'

const RING = Array.from({ length: 16 }, (_, index) => {
  const angle = (index / 16) * 2 * Math.PI
  return [12 + 10 * Math.cos(angle), 12 + 10 * Math.sin(angle)] as const
})

/** Marks a live photo: a photo with a short video. */
export const LivePhotoBadge = ({ className, iconSize = 16 }: { className?: string; iconSize?: number }) => (
  <span
    role="img"
    aria-label="动态照片"
    title="动态照片"
    className={cn('pointer-events-none text-white drop-shadow-[0_1px_2px_rgb(0_0_0/.6)]', className)}
  >
    <svg viewBox="0 0 24 24" width={iconSize} height={iconSize} fill="none" stroke="currentColor" strokeWidth={1.5}>
      <circle cx={12} cy={12} r={6.5} />
      <circle cx={12} cy={12} r={3.5} />
      <circle cx={12} cy={12} r={1} fill="currentColor" stroke="none" />
      {RING.map(([x, y]) => (
        <circle key={x + y * 100} cx={x} cy={y} r={0.7} fill="currentColor" stroke="none" />
      ))}
    </svg>
  </span>
)
