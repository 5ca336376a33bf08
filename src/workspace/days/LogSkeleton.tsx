import { Surface } from '@/ui/overlays/Surface'
import { Skeleton } from '@/ui/page/Skeleton'

export const LogSkeleton = ({ label }: { label: string }) => (
  <Surface role="status" aria-label={label} className="rounded-card px-4">
    {['w-2/5', 'w-1/2', 'w-1/3'].map((width) => (
      <div key={width} className="flex min-h-row items-center gap-3 py-2.5">
        <Skeleton className="size-8.5 shrink-0 rounded-full" />
        <div className="grid grow gap-2">
          <Skeleton className={`h-4 ${width}`} />
          <Skeleton className="h-3 w-4/5" />
        </div>
      </div>
    ))}
  </Surface>
)
