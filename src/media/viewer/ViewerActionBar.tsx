import { CircleDot, Ellipsis, LoaderCircle, RotateCw, Trash2, type LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { cn } from '@/ui/cn'
import { useSheetPresentation } from '@/ui/overlays/sheetPresentation'
import type { useLivePhoto } from './useLivePhoto'
import type { ImageViewerAction } from './useMoreActions'

/** Looks 40 pixels wide, and can be pressed slightly outside its edge. */
export const ROUND_BUTTON =
  'relative grid size-10 shrink-0 place-items-center rounded-full bg-muted/80 after:absolute after:-inset-0.5'

interface ViewerActionBarProps {
  livePhoto: ReturnType<typeof useLivePhoto>
  actions: readonly ImageViewerAction[]
  onTurn: () => void
  onDelete: () => void
  onOpenMore: () => void
}

/** The picture's actions. A wide window shows all of them; on phones most are behind "更多". */
export function ViewerActionBar({ livePhoto, actions, onTurn, onDelete, onOpenMore }: ViewerActionBarProps) {
  const isWide = useSheetPresentation() === 'drawer'
  const live = livePhoto.exists && <LivePhotoAction {...livePhoto} />
  const turn = <BarAction icon={RotateCw} label="旋转" aria-label="旋转图片" onClick={onTurn} />
  const remove = (
    <BarAction icon={Trash2} label="删除" aria-label="删除图片" onClick={onDelete} className="text-destructive" />
  )
  if (isWide)
    return (
      <div className="flex flex-wrap justify-center gap-2">
        {live}
        {turn}
        {actions.map(({ key, ariaLabel, onSelect, ...action }) => (
          <BarAction key={key} aria-label={ariaLabel} onClick={onSelect} {...action} />
        ))}
        {remove}
      </div>
    )
  return (
    <div className="grid grid-cols-[1fr_auto_1fr]">
      <div className="flex">{live}</div>
      <div className="flex gap-2">
        {turn}
        {remove}
      </div>
      <div className="flex justify-end">
        <BarAction icon={Ellipsis} label="更多" aria-label="更多" onClick={onOpenMore} />
      </div>
    </div>
  )
}

interface BarActionProps extends ComponentProps<'button'> {
  icon: LucideIcon
  label: string
  isBusy?: boolean
}

const BarAction = ({ icon: Icon, label, isBusy, className, ...rest }: BarActionProps) => (
  <button
    type="button"
    className={cn(
      'ui-control grid min-w-16 justify-items-center gap-1 text-2xs whitespace-nowrap [text-shadow:0_1px_2px_rgb(0_0_0/.6)] disabled:text-muted-foreground tablet:min-w-20 tablet:text-xs',
      className,
    )}
    {...rest}
  >
    <span className={ROUND_BUTTON}>
      <Icon size={20} aria-hidden className={cn(isBusy && 'animate-spin')} />
    </span>
    {label}
  </button>
)

function LivePhotoAction({ isPlaying, isLoading, toggle }: ReturnType<typeof useLivePhoto>) {
  return (
    <BarAction
      icon={isLoading ? LoaderCircle : CircleDot}
      isBusy={isLoading}
      label={isLoading ? '解密中' : '动态照片'}
      aria-label={isLoading ? '正在加载动态照片' : isPlaying ? '停止播放动态照片' : '播放动态照片'}
      aria-pressed={isPlaying}
      disabled={isLoading}
      onClick={toggle}
      className={cn(isPlaying && 'text-primary')}
    />
  )
}
