import { useState } from 'react'
import { useSearchParams } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import { openStarNetwork } from '../network/starNetworkCentre'
import { MissingStar } from '../stars/MissingStar'
import { starDetailHref } from '../stars/openStar'
import { useProfileNode } from '../stars/starQueries'
import { STAR_DETAIL_TABS, StarDetailBody, type StarDetailTab } from './StarDetailBody'
import { StarDetailMenu } from './StarDetailMenu'
import { StarDetailSkeleton } from './StarDetailSkeleton'
import { StarEditSheet } from './StarEditSheet'
import { buildStarRelations } from './starRelations'
import { useStarDetailActions } from './useStarDetailActions'

const TITLE = '岚汐详情'
const GRAPH = '/profile/graph'
const goBack = () => navigateBack(appRouter, { fallback: GRAPH })
const openGraph = () => appRouter.push(GRAPH)

/** The page of a star, where it can also be edited. */
export function StarDetailPage() {
  const [query] = useSearchParams()
  const id = query.get('id') || undefined
  return <StarPage key={id} id={id} />
}

function StarPage({ id }: { id: string | undefined }) {
  const { isAuthenticated, isLoading } = useAuth()
  const isOnline = useOnlineStatus()
  const query = useProfileNode(id, isAuthenticated)
  const star = query.data?.node
  const actions = useStarDetailActions(star, goBack)
  const [tab, setTab] = useState<StarDetailTab>('timeline')
  const swipes = useSwipePanelsRef({
    index: tab === 'timeline' ? 0 : 1,
    count: 2,
    onIndexChange: (index) => setTab(STAR_DETAIL_TABS[index]!.value),
  })
  const menu = star && <StarDetailMenu onEdit={actions.edit} onDelete={actions.askToDelete} />
  return (
    <PageLayout fullHeight header={<PageHeader title={TITLE} onBack={goBack} actions={menu} />}>
      {star ? (
        <StarDetailBody
          ref={swipes}
          star={star}
          relations={buildStarRelations(query.data)}
          tab={tab}
          onTabChange={setTab}
          onOpenPeer={(peer) => appRouter.push(starDetailHref(peer.id))}
          onOpenNetwork={() => openStarNetwork(star.id)}
          hasOfflineNotice={!isOnline}
        />
      ) : id && (isLoading || query.isInitialLoading) ? (
        <StarDetailSkeleton />
      ) : (
        <UnavailableStar
          id={id}
          isGone={query.data === null}
          isSignedIn={isAuthenticated}
          onRetry={() => void query.refresh({ force: true })}
        />
      )}
      {actions.edited && <StarEditSheet star={actions.edited} onClose={actions.stopEditing} />}
      <DeleteConfirmDialog
        open={actions.isAskingToDelete}
        onOpenChange={actions.setAskingToDelete}
        onConfirm={() => void actions.remove()}
        isDeleting={actions.isDeleting}
        title="删除岚汐"
        description={`确定删除「${star?.name || '这颗岚汐'}」吗？与它相关的关系会一并移除。`}
      />
    </PageLayout>
  )
}

interface UnavailableStarProps {
  id: string | undefined
  isGone: boolean
  isSignedIn: boolean
  onRetry: () => void
}

function UnavailableStar({ id, isGone, isSignedIn, onRetry }: UnavailableStarProps) {
  if (!id)
    return (
      <OfflineEmptyState
        title="缺少岚汐参数"
        description="请从星图里选择一颗岚汐后重试"
        retryLabel="返回岚汐图"
        onRetry={openGraph}
        className="my-auto"
      />
    )
  if (!isSignedIn)
    return (
      <OfflineEmptyState
        title="登录后查看岚汐详情"
        description="已登录用户看过的岚汐，断网也能查看"
        className="my-auto"
      />
    )
  if (isGone) return <MissingStar />
  return <ContentUnavailable failed="岚汐详情加载失败" onRetry={onRetry} />
}
