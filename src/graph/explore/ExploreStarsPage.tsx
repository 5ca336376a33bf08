import { Funnel } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { GraphNode } from '@/services/GraphApi'
import { Select } from '@/ui/menus/Select'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { SearchField } from '@/ui/page/SearchField'
import { DOUBLE_PRESS_MS } from '../canvas/GraphScene'
import { StarMap } from '../canvas/StarMap'
import { useOpenStar } from '../stars/openStar'
import { GRAPH_NODE_TYPE_LABELS } from '../stars/starLabels'
import { useProfileVisualization } from '../stars/starQueries'
import { StarSheet } from './StarSheet'

const TITLE = '探索星图'
const ALL = 'all'
const FILTERS = [
  { value: ALL, label: '全部' },
  ...Object.entries(GRAPH_NODE_TYPE_LABELS).map(([value, label]) => ({ value, label })),
]

const GRAPH = '/profile/graph'
const goBack = () => navigateBack(appRouter, { fallback: GRAPH })
const heightOf = (width: number, isNarrow: boolean): number => (isNarrow ? Math.min(1.2 * width, 520) : 560)

/** All stars on one map. The search highlights stars, the filter hides the others. */
export function ExploreStarsPage() {
  const graph = useProfileVisualization()
  const isOnline = useOnlineStatus()
  const openStar = useOpenStar()
  const [search, setSearch] = useState('')
  const [type, setType] = useState(ALL)
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const { data, isInitialLoading } = graph
  const stars = data?.nodes ?? []
  const selected = stars.find(({ id }) => id === selectedId)
  // Opens the sheet with a delay. Otherwise it would receive the second click of a double click.
  const [sheetId, setSheetId] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setSheetId(selectedId), selectedId ? DOUBLE_PRESS_MS : 0)
    return () => clearTimeout(timer)
  }, [selectedId])
  // The sheet must be closed, because it would cover the detail pane in which the star may open.
  const open = (star: GraphNode) => {
    setSelectedId(null)
    openStar(star)
  }
  return (
    <PageLayout fullHeight className="[--content-max-w:none]" header={<PageHeader title={TITLE} onBack={goBack} />}>
      <PageContainer maxWidth="desktop" className="flex grow flex-col pb-10">
        <div className="flex gap-2 pt-1 pb-3 md:pt-2">
          <SearchField
            aria-label="搜索节点"
            placeholder="搜索节点..."
            value={search}
            onChange={setSearch}
            className="grow md:max-w-88"
          />
          <div className="relative w-28 shrink-0">
            <Funnel
              size={16}
              aria-hidden
              className="pointer-events-none absolute top-1/2 left-3 -translate-y-1/2 text-muted-foreground"
            />
            <Select
              aria-label="筛选"
              placeholder="筛选"
              value={type}
              options={FILTERS}
              onChange={setType}
              className="pl-9"
            />
          </div>
        </div>
        {data && !isOnline && (
          <CachedContentNotice description="离线状态：显示的是上次缓存的星图，联网后自动更新" className="pb-3" />
        )}
        {data || isInitialLoading ? (
          <>
            <StarMap
              label={TITLE}
              graph={data}
              isLoading={isInitialLoading}
              empty="还没有岚汐可以探索，聊聊天或写下今天的日记"
              heightOf={heightOf}
              filteredNodeIds={type === ALL ? undefined : idsOf(stars.filter((star) => star.type === type))}
              searchedNodeIds={findStars(stars, search)}
              selectedNodeId={selected?.id}
              onNodeClick={({ id }) => setSelectedId(id)}
              onNodeDoubleClick={open}
              onCanvasClick={() => setSelectedId(null)}
            />
            {stars.length > 0 && (
              <p className="pt-3 text-center text-xs text-balance text-muted-foreground">
                双指缩放 · 拖动平移 · 点击查看详情
              </p>
            )}
          </>
        ) : (
          <ContentUnavailable
            failed="星图加载失败"
            failure={graph.error}
            offline="联网后打开过探索星图，断网也能查看"
            onRetry={() => void graph.refresh({ force: true })}
          />
        )}
      </PageContainer>
      <StarSheet
        star={sheetId === selectedId ? selected : undefined}
        onClose={() => setSelectedId(null)}
        onOpen={open}
      />
    </PageLayout>
  )
}

const idsOf = (stars: readonly GraphNode[]): ReadonlySet<string> => new Set(stars.map(({ id }) => id))

function findStars(stars: readonly GraphNode[], search: string): ReadonlySet<string> | undefined {
  const words = search.trim().toLowerCase()
  if (!words) return undefined
  return idsOf(stars.filter(({ name, content }) => [name, content].some((text) => text?.toLowerCase().includes(words))))
}
