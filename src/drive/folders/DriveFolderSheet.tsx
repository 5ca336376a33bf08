import { Folder } from 'lucide-react'
import { useState } from 'react'
import { ApiError } from '@/core/http/ApiError'
import { formatFileSize } from '@/core/text/formatFileSize'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { fileKindStyle } from '@/media/files/fileKinds'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import { driveApi, type DriveItem } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { lateSheet } from '@/ui/overlays/lateSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'

const FilePreviewSheet = lateSheet(async () => (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet)

const PAGE_SIZE = 24

interface DriveFolderSheetProps {
  folderId: string
  title: string
  onClose: () => void
}

/** What lies in a folder of the drive, to look at. */
export function DriveFolderSheet({ folderId, title, onClose }: DriveFolderSheetProps) {
  const [place, setPlace] = useState<string | null>(folderId)
  const [pages, setPages] = useState(1)
  const [file, setFile] = useState<DriveItem>()
  const openPage = useOpenWebPage()
  const { data, error, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: ['drive', 'folder', { place, pages }],
    // Other devices change folders too.
    policy: { ttlMs: 0 },
    fetcher: async () => {
      const [{ folders, breadcrumb }, files, webPages] = await Promise.all([
        driveApi.listFolders(place),
        driveApi.listAll(1, pages * PAGE_SIZE, place),
        // At the top level the list has them already.
        place ? driveApi.listWebPages(place) : [],
      ])
      return { folders, breadcrumb, webPages, items: files.items, hasMore: files.totalPages > 1 }
    },
  })
  const go = (next: string | null) => {
    setPlace(next)
    setPages(1)
  }
  // The folder was deleted meanwhile, or is no longer shared.
  if (place !== null && error instanceof ApiError && [403, 404].includes(error.status)) go(null)
  const open = (item: DriveItem) => {
    if (item.webPageToken) openPage({ token: item.webPageToken, title: item.filename })
    else setFile(item)
  }
  const current = data?.breadcrumb.at(-1)?.name
  const isEmpty = data && !data.folders.length && !data.items.length && !data.webPages.length
  return (
    <BottomSheet
      open
      onClose={onClose}
      title={title.trim() || '目录内容'}
      subtitle={current ? `正在查看「${current}」` : '浏览目录内容，点击文件即可查看'}
      className="h-[82dvh] max-h-[88dvh]"
      contentClassName="grid grid-cols-1 content-start gap-3"
    >
      {data && (
        <nav aria-label="目录" className="flex flex-wrap items-center gap-1 text-xs text-muted-foreground">
          {[{ id: null, name: '我的网盘' }, ...data.breadcrumb].map(({ id, name }, at) => (
            <span key={id} className="flex items-center gap-1">
              {at > 0 && '/'}
              <button
                type="button"
                aria-current={id === place || undefined}
                onClick={() => go(id)}
                className="hover:text-foreground aria-[current]:text-foreground"
              >
                {name}
              </button>
            </span>
          ))}
        </nav>
      )}
      {data && !isEmpty && (
        <ListGroup>
          {data.folders.map(({ id, name, fileCount }) => (
            <ListRow
              key={id}
              icon={<Folder aria-hidden />}
              title={name}
              description={`${fileCount} 个文件`}
              onClick={() => go(id)}
            />
          ))}
          {data.webPages.map(({ id, token, title: name }) => (
            <ListRow
              key={id}
              icon={<FileIcon name="page.html" />}
              title={name || '未命名网页'}
              onClick={() => openPage({ token, title: name })}
            />
          ))}
          {data.items.map((item) => (
            <ListRow
              key={item.id}
              icon={<FileIcon name={item.filename} />}
              title={item.filename}
              description={item.size > 0 && formatFileSize(item.size)}
              onClick={() => open(item)}
            />
          ))}
        </ListGroup>
      )}
      {data?.hasMore && (
        <Button variant="ghost" busy={isRefreshing} onClick={() => setPages(pages + 1)}>
          更多
        </Button>
      )}
      {isEmpty && <EmptyState icon={VelmorineDrive} title="这里还没有文件" />}
      {!data && isInitialLoading && [1, 2, 3, 4].map((row) => <Skeleton key={row} className="h-13" />)}
      {!data && !isInitialLoading && <LoadFailed onRetry={() => void refresh({ force: true })} />}
      {file && (
        <FilePreviewSheet
          open
          onClose={() => setFile(undefined)}
          fileId={file.id}
          filename={file.filename}
          fileUrl={file.url}
          fileSize={file.size}
        />
      )}
    </BottomSheet>
  )
}

function FileIcon({ name }: { name: string }) {
  const { icon: Icon } = fileKindStyle(name)
  return <Icon aria-hidden />
}
