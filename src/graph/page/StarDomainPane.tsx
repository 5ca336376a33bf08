/*
 * Chooses between the sky, a placeholder, a loading line and an error view, based on one query.
 * Stars that the query holds win over its loading and error state, so they stay visible during a
 * refresh, with a notice while offline.
 */
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { PageContainer } from '@/ui/page/PageContainer'
import { Spinner } from '@/ui/page/Spinner'
import { StarSkyView } from '../sky/StarSkyView'
import { useProfileVisualization } from '../stars/starQueries'
import { EmptyStarSky } from './EmptyStarSky'

const Unfolding = () => (
  <p className="flex h-full items-center justify-center gap-2 pb-24 text-sm text-muted-foreground">
    <Spinner />
    正在展开星空…
  </p>
)

/** "星域": all stars of the user as a sky. */
export function StarDomainPane() {
  const graph = useProfileVisualization()
  const isOnline = useOnlineStatus()
  const { data } = graph
  if (data?.nodes.length)
    return (
      <div className="flex h-full flex-col">
        {!isOnline && (
          <PageContainer maxWidth="desktop" className="pt-2">
            <CachedContentNotice description="离线状态：显示的是上次缓存的星域，联网后自动更新" />
          </PageContainer>
        )}
        <StarSkyView nodes={data.nodes} edges={data.edges} />
      </div>
    )
  // Data without nodes is a valid answer: the user has no stars yet. This differs from having no
  // data, which is handled below.
  if (data) return <EmptyStarSky />
  if (graph.isInitialLoading) return <Unfolding />
  // Reached without data when no first load is running, for example after a failed request.
  return (
    <div className="flex h-full flex-col pb-24">
      <ContentUnavailable
        failed="星图加载失败"
        failure={graph.error}
        offline="联网后打开过星图，断网也能查看星域"
        onRetry={() => void graph.refresh({ force: true })}
      />
    </div>
  )
}
