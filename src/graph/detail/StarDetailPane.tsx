import { useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { OpenPageButton } from '@/shell/pane/OpenPageButton'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { openStarNetwork } from '../network/starNetworkCentre'
import { starDetailHref, useOpenStar } from '../stars/openStar'
import { useProfileNode } from '../stars/starQueries'
import { StarDetailBody, type StarDetailTab } from './StarDetailBody'
import { StarDetailSkeleton } from './StarDetailSkeleton'
import { buildStarRelations } from './starRelations'

interface StarDetailPaneProps {
  id: string
  /** The element in the pane's header where the buttons are rendered. */
  headerActionsHost?: HTMLElement | null
}

/** A star in the detail pane. It can only be edited on its own page. */
export function StarDetailPane({ id, headerActionsHost }: StarDetailPaneProps) {
  const { isAuthenticated, isLoading } = useAuth()
  const query = useProfileNode(id, isAuthenticated)
  const openStar = useOpenStar()
  const [tab, setTab] = useState<StarDetailTab>('timeline')
  const star = query.data?.node
  usePaneTitle(id, star?.name)
  const openPage = (variant: 'link' | 'secondary') => (
    <Button variant={variant} onClick={() => appRouter.push(starDetailHref(id))}>
      打开完整页面
    </Button>
  )
  if (star)
    return (
      <>
        <OpenPageButton href={starDetailHref(id)} headerActionsHost={headerActionsHost} />
        <StarDetailBody
          star={star}
          relations={buildStarRelations(query.data)}
          tab={tab}
          onTabChange={setTab}
          onOpenPeer={(peer) => openStar(peer, 'push')}
          onOpenNetwork={() => openStarNetwork(id)}
        />
      </>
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
