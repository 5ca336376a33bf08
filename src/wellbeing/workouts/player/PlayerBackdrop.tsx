import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { WorkoutPlan, WorkoutStep } from '@/services/WorkoutApi'
import { cn } from '@/ui/cn'
import type { RunState } from './WorkoutRun'

interface PlayerBackdropProps {
  plan: WorkoutPlan
  step: WorkoutStep
  status: RunState['status']
  isCountingDown: boolean
}

/** The complete picture or video of the step, over a blurred copy that fills the screen. */
export function PlayerBackdrop({ plan, step, status, isCountingDown }: PlayerBackdropProps) {
  const media = step.mediaUrl ?? plan.coverUrl
  const isVideo = !!step.mediaUrl && step.mediaType === 'video'
  const still = isVideo ? step.mediaThumbnailUrl : media
  const layer = 'absolute inset-0 size-full object-contain'
  const dim = status === 'completed' ? 'brightness-40' : status === 'ready' || isCountingDown ? 'brightness-60' : ''
  return (
    <div aria-hidden className="absolute inset-0 -z-1 overflow-hidden">
      {!media && <div className="absolute inset-0 bg-linear-to-b from-muted to-black" />}
      {still && (
        <OfflineAwareImage
          src={still}
          fallback={null}
          className={cn(layer, 'scale-120 object-cover blur-2xl brightness-50')}
        />
      )}
      {media &&
        (isVideo ? (
          <video
            key={media}
            src={media}
            poster={step.mediaThumbnailUrl ?? undefined}
            autoPlay
            loop
            muted
            playsInline
            className={cn(layer, dim)}
          />
        ) : (
          <OfflineAwareImage src={media} fallback={null} className={cn(layer, dim)} />
        ))}
      <div className="absolute inset-x-0 top-0 h-44 bg-linear-to-b from-black/72 to-transparent" />
      <div className="absolute inset-x-0 bottom-0 h-84 bg-linear-to-t from-black/74 to-transparent" />
    </div>
  )
}
