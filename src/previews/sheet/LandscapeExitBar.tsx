import { Smartphone } from 'lucide-react'
import { cn } from '@/ui/cn'

interface LandscapeExitBarProps {
  isVisible: boolean
  title: string
  onExit: () => void
}

/** The bar with the button that leaves landscape mode. It disappears after a while. */
export const LandscapeExitBar = ({ isVisible, title, onExit }: LandscapeExitBarProps) => (
  <div
    inert={!isVisible}
    className={cn(
      'pointer-events-none absolute inset-x-0 top-0 bg-linear-to-b from-black/45 to-transparent px-4 pt-[calc(var(--safe-area-top)+.5rem)] pb-6 text-white transition-opacity duration-base',
      !isVisible && 'opacity-0',
    )}
  >
    <div onClick={(event) => event.stopPropagation()} className="pointer-events-auto flex items-center gap-3 text-sm">
      <button
        type="button"
        onClick={onExit}
        className="flex h-control items-center gap-1.5 rounded-full bg-black/50 px-3.5"
      >
        <Smartphone size={16} aria-hidden />
        退出横屏
      </button>
      <span className="min-w-0 flex-1 truncate text-center text-shadow-sm">{title}</span>
      <span className="w-26 shrink-0" />
    </div>
  </div>
)
