import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'

/** Placeholder lines while a diary is loading. */
export const DiarySkeleton = ({ label = '加载中...' }: { label?: string }) => (
  <PageContainer maxWidth="wide" className="pt-6">
    <div role="status" aria-label={label} className="mx-auto grid max-w-[34rem] gap-3.5">
      {['w-full', 'w-11/12', 'w-full', 'w-3/5'].map((width, line) => (
        <Skeleton key={line} className={`h-5 ${width}`} />
      ))}
    </div>
  </PageContainer>
)
