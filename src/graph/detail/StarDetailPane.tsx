import { useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { starDetailHref, starNetworkHref, useOpenStar } from '../stars/openStar'
import { useProfileNode } from '../stars/starQueries'
import { StarDetailBody, type StarDetailTab } from './StarDetailBody'
import { StarDetailSkeleton } from './StarDetailSkeleton'
import { buildStarRelations } from './starRelations'

/** One star beside the page, to be read. */
export function StarDetailPane({ id }: { id: string }) {
  const { isAuthenticated, isLoading } = useAuth()
  const query = useProfileNode(id, isAuthenticated)
  const openStar = useOpenStar()
  const [tab, setTab] = useState<StarDetailTab>('timeline')
  const star = query.data?.node
  const openPage = (variant: 'link' | 'secondary') => (
    <Button variant={variant} onClick={() => appRouter.push(starDetailHref(id))}>
      打开完整页面
    </Button>
  )
  if (star)
    return (
      <StarDetailBody
        star={star}
        relations={buildStarRelations(query.data)}
        tab={tab}
        onTabChange={setTab}
        onOpenPeer={(peer) => openStar(peer, 'push')}
        onOpenNetwork={() => appRouter.push(starNetworkHref(id))}
      />
    )
  if (isLoading || query.isInitialLoading)
    return (
      <div className="grid justify-items-center gap-4">
        <StarDetailSkeleton />
        {openPage('link')}
      </div>
    )
  return <EmptyState icon={VelmorineConstellation} title="这颗岚汐不存在或加载失败" action={openPage('secondary')} />
}
