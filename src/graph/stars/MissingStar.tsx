import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'

/** Fills a page whose star was deleted, or whose URL names none. */
export const MissingStar = ({ title = '这颗岚汐不存在或已被删除' }: { title?: string }) => (
  <EmptyState
    icon={VelmorineConstellation}
    title={title}
    className="my-auto"
    action={
      <Button variant="secondary" onClick={() => appRouter.push('/profile/graph')}>
        返回岚汐图
      </Button>
    }
  />
)
