import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'

export const StarDetailSkeleton = ({ label = '正在加载岚汐…' }: { label?: string }) => (
  <PageContainer
    role="status"
    aria-label={label}
    maxWidth="desktop"
    className="grid max-w-[42rem] justify-items-center gap-5 pt-9"
  >
    <Skeleton className="size-14 rounded-full" />
    <Skeleton className="mt-4 h-8 w-36" />
    <Skeleton className="h-13 w-full" />
    <Skeleton className="h-10 w-full rounded-control" />
    <Skeleton className="h-48 w-full rounded-card" />
  </PageContainer>
)
