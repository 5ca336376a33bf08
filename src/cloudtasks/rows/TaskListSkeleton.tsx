import { Skeleton } from '@/ui/page/Skeleton'

/** Placeholders for rows that are loading. Screen readers read the `label`. */
export const TaskListSkeleton = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="grid gap-2">
    {[1, 2, 3, 4, 5].map((row) => (
      <Skeleton key={row} className="h-16 rounded-card" />
    ))}
  </div>
)
