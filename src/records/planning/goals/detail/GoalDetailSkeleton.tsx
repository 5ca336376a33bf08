import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'

export const GoalDetailSkeleton = ({ label = '加载中...' }: { label?: string }) => (
  <PageContainer maxWidth="desktop" role="status" aria-label={label} className="grid gap-4 pt-6">
    <Skeleton className="h-7 w-3/5" />
    <Skeleton className="h-12" />
    <Skeleton className="h-5 w-2/3" />
    <Skeleton className="h-10" />
    <Skeleton className="mt-6 h-40" />
    <Skeleton className="mt-6 h-24" />
  </PageContainer>
)
