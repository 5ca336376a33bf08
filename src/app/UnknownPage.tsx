import { appRouter } from '@/core/navigation/appRouter'
import { NoPageFrame } from '@/shell/errors/NoPageFrame'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'

/** Shown for an unknown URL: a mistyped one, or one from a newer release. */
export function UnknownPage() {
  return (
    <NoPageFrame title="没有这个页面">
      <EmptyState
        icon={VelmorineConstellation}
        title="这里什么也没有"
        hint="地址可能写错了，或者内容已经搬走"
        action={<Button onClick={() => appRouter.replace('/')}>回到首页</Button>}
      />
    </NoPageFrame>
  )
}
