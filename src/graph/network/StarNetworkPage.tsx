import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { useSearchParams } from 'wouter'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import { StarMap } from '../canvas/StarMap'
import { MissingStar } from '../stars/MissingStar'
import { useOpenStar } from '../stars/openStar'
import { isSubgraphCached, useProfileSubgraph } from '../stars/starQueries'
import { moveStarNetwork, useStarNetworkCentre } from './starNetworkCentre'
import { StarPathPanel } from './StarPathPanel'
import { highlightPath, useStarPathQuery } from './useStarPathQuery'

const TITLE = '关系网络'
const STAR_NETWORK_TABS = [
  { value: 'graph', label: '关系图' },
  { value: 'path', label: '路径' },
] as const
type Tab = (typeof STAR_NETWORK_TABS)[number]['value']

const GRAPH = '/profile/graph'
const goBack = () => navigateBack(appRouter, { fallback: GRAPH })
const heightOf = (width: number, isNarrow: boolean): number => (isNarrow ? Math.min(width, 420) : 520)

/** A star with the stars around it, and the path from it to any other star. */
export function StarNetworkPage() {
  const [params] = useSearchParams()
  const id = params.get('id')
  return (
    <PageLayout fullHeight className="[--content-max-w:none]" header={<PageHeader title={TITLE} onBack={goBack} />}>
      {id ? <StarNetwork named={id} /> : <MissingStar title="缺少岚汐参数，无法展示关系网络" />}
    </PageLayout>
  )
}

function StarNetwork({ named }: { named: string }) {
  const isOnline = useOnlineStatus()
  const openStar = useOpenStar()
  // The URL names the first star in the centre. A tap on another star changes the centre but not the URL.
  const centreId = useStarNetworkCentre(({ id }) => id ?? named)
  useEffect(() => () => moveStarNetwork(undefined), [])
  const [tab, setTab] = useState<Tab>('graph')
  const network = useProfileSubgraph(centreId)
  // The previous graph is shown until the next one has loaded.
  const [known, setKnown] = useState(network.data ?? undefined)
  if (network.data && network.data !== known) setKnown(network.data)
  const graph = network.data ?? (network.isInitialLoading ? known : undefined)
  const query = useStarPathQuery(centreId)
  const swipes = useSwipePanelsRef({
    index: tab === 'graph' ? 0 : 1,
    count: 2,
    onIndexChange: (index) => setTab(STAR_NETWORK_TABS[index]!.value),
  })

  const leadTo = async (id: string) => {
    if (tab !== 'graph') return
    if (isOnline || (await isSubgraphCached(id))) moveStarNetwork(id)
    else toast.info('这颗岚汐的关系不在本机，联网后可查看')
  }

  const { nodes = [], edges = [] } = graph ?? {}
  const centre = nodes.find(({ id }) => id === centreId)
  const relatedIds = new Set(nodes.flatMap(({ id }) => (id === centreId ? [] : id)))
  const { path } = query.route
  const outsideCount = path?.nodeIds.filter((id) => nodes.every((star) => star.id !== id)).length ?? 0
  return (
    <PageContainer ref={swipes} maxWidth="desktop" className="flex grow flex-col pb-10">
      <SegmentedControl
        ariaLabel={TITLE}
        options={STAR_NETWORK_TABS}
        value={tab}
        onChange={setTab}
        className="mt-1 mb-3 md:mt-2 md:w-60"
      />
      {network.data && !isOnline && (
        <CachedContentNotice description="离线状态：显示的是上次缓存的关系网络，联网后自动更新" className="pb-3" />
      )}
      {graph || network.isInitialLoading ? (
        <>
          {/* Hidden instead of unmounted, so the typed text is kept. */}
          <div hidden={tab !== 'path'}>
            <StarPathPanel key={centreId} centre={centre} query={query} outsideCount={outsideCount} />
          </div>
          <StarMap
            label={TITLE}
            graph={graph}
            isLoading={network.isInitialLoading}
            empty="这颗岚汐还没有关联关系"
            heightOf={heightOf}
            focusCenterNodeId={centreId}
            focusRelatedNodeIds={relatedIds}
            highlightPath={tab === 'path' && path ? highlightPath(path, edges) : undefined}
            onNodeClick={({ id }) => void leadTo(id)}
            onNodeDoubleClick={(star) => openStar(star)}
          />
          {nodes.length > 0 && (
            <p className="pt-3 text-center text-sm tabular-nums">
              本图 {nodes.length} 个岚汐 · {edges.length} 条关系 · 中心 {centre?.name || '—'}
            </p>
          )}
          {nodes.length > 0 && tab === 'graph' && (
            <p className="pt-0.5 text-center text-xs text-balance text-muted-foreground">
              点击岚汐切换中心 · 双击查看详情 · 双指缩放拖动
            </p>
          )}
        </>
      ) : network.data === null ? (
        <MissingStar />
      ) : (
        <ContentUnavailable
          failed="关系网络加载失败"
          failure={network.error}
          offline="联网后打开过此关系网络，断网也能查看"
          onRetry={() => void network.refresh({ force: true })}
        />
      )}
    </PageContainer>
  )
}
