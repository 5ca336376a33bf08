import { ScanSearch } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useAuth } from '@/auth/useAuth'
import { FeaturePageLayout } from '@/chat/featurePage/FeaturePageLayout'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { useAlbumPhotos } from '@/media/album/useAlbumPhotos'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { DateScrubber } from '@/ui/lists/DateScrubber'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { AlbumDays } from './AlbumDays'
import { groupAlbumDays } from './albumDays'
import { useAlbumPhotoViewer } from './useAlbumPhotoViewer'

const FRAME = { title: '相册', showChatHistory: false, showChatInput: false }

/** All pictures that the user has stored, grouped by the day on which they were added. */
export function AlbumPage() {
  const { isAuthenticated } = useAuth()
  return isAuthenticated ? <Album /> : <FeaturePageLayout {...FRAME} showSearchButton={false} />
}

function Album() {
  const album = useAlbumPhotos()
  const openPhoto = useAlbumPhotoViewer(album)
  const [column, setColumn] = useState<HTMLDivElement | null>(null)
  useLinkedPhoto(album, openPhoto)

  const { items, loading, loadingMore, hasMore, hasFailed, total } = album
  const days = groupAlbumDays(items, useToday())
  return (
    <FeaturePageLayout
      {...FRAME}
      headerRightSlot={
        <>
          <HeaderIconButton ariaLabel="图片搜索" title="图片搜索" onClick={() => appRouter.push('/image-search')}>
            <ScanSearch />
          </HeaderIconButton>
          <HeaderSearchButton onClick={() => appRouter.push('/search?tab=photo')} />
        </>
      }
      isLoading={loading && !items.length}
      scrollContainerRef={setColumn}
    >
      {items.length > 0 ? (
        <div className="py-4">
          <AlbumDays days={days} onOpen={openPhoto} />
          <LoadMoreTrigger
            hasMore={hasMore}
            isLoading={loadingMore}
            onReached={() => void album.loadMore()}
            moreText="加载更多..."
            endText={`共 ${total} 张照片`}
          />
        </div>
      ) : hasFailed ? (
        <LoadFailed
          className="m-auto"
          message={album.offlineExhausted ? '现在没有网络，这台设备上还没有相册的内容' : undefined}
          onRetry={() => void album.refresh()}
        />
      ) : (
        <EmptyState className="m-auto" icon={VelmorineDrive} title="还没有照片" hint="上传照片后将在这里展示" />
      )}
      <DateScrubber groups={days} scrollContainer={column} />
    </FeaturePageLayout>
  )
}

/** Opens the photo of "/album?photoId=…". Loads further pages of the album until the photo is found. */
function useLinkedPhoto(album: ReturnType<typeof useAlbumPhotos>, openPhoto: (index: number) => void): void {
  const photoId = new URLSearchParams(useSearch()).get('photoId')
  const { items, loading, loadingMore, hasMore, hasFailed } = album
  const look = useEffectEvent(() => {
    const index = items.findIndex(({ id }) => id === photoId)
    // If a page of the album has failed to load, the search for the photo ends. Otherwise the same page would be
    // requested in an endless loop.
    if (index < 0 && hasMore && !hasFailed) {
      void album.loadMore()
      return
    }
    appRouter.replace('/album')
    if (index >= 0) openPhoto(index)
  })
  useEffect(() => {
    if (photoId && !loading && !loadingMore) look()
  }, [photoId, loading, loadingMore])
}
