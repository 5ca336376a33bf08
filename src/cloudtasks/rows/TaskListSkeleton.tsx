import { Skeleton } from '@/ui/page/Skeleton'

/** Stands in the place of the rows; a screen reader says what is on its way. */
export const TaskListSkeleton = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="grid gap-2">
    {[1, 2, 3, 4, 5].map((row) => (
      <Skeleton key={row} className="h-16 rounded-card" />
    ))}
  </div>
)
