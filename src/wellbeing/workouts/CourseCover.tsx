/*
 * Shows the cover of a course in a rounded box, or a workout icon if the URL is missing, null or
 * empty. The caller sets the size through className.
 */
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'

export const CourseCover = ({ url, className }: { url?: string | null; className: string }) => (
  <span
    className={cn(
      'grid shrink-0 place-items-center overflow-hidden rounded-inner bg-fill text-muted-foreground',
      className,
    )}
  >
    {url ? (
      <OfflineAwareImage src={url} alt="" className="size-full object-cover" />
    ) : (
      <VelmorineWorkout aria-hidden className="size-1/2" />
    )}
  </span>
)
