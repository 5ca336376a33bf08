import { Clock } from 'lucide-react'
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDateTime } from '@/core/text/dateTexts'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { usePicturePrewarm } from '@/media/images/usePicturePrewarm'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import type { DriveItem } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { DriveGridCard } from '../files/DriveGrid'
import { DriveItemRow } from '../files/DriveItemRow'
import { fileMenuOf } from '../files/fileMenuOf'
import { PrivateWebPageViewer } from '../webpages/PrivateWebPageViewer'
import { webPageSpace } from '../webpages/webPageSpace'
import { WebPageThumbnail } from '../webpages/WebPageThumbnail'
import type { MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'

const WEB_PAGES: MediaLook = {
  noun: '网页',
  unit: '个网页',
  fallbackName: '网页',
  empty: '让管家生成的网页会收录到这里',
  emptyInVault: '让管家生成的网页会收录到这里',
  emptyAction: (
    <Button variant="secondary" onClick={() => appRouter.push('/')}>
      去和管家聊聊
    </Button>
  ),
  renaming: { title: '重命名网页', label: '网页标题', placeholder: '请输入网页标题', maxLength: 100 },
  afterDeletion: '删除后将移入网页回收站，可在其中恢复或彻底清除。',
  isPages: true,
  Tiles: ({ items, onOpen, space }) => (
    <div className="grid grid-cols-2 gap-3 @md:grid-cols-3 @2xl:grid-cols-4">
      {items.map((page) => (
        <DriveGridCard
          key={page.id}
          id={page.id}
          name={page.filename}
          text={markdownToPlainText(page.description ?? '')}
          meta={
            <>
              <Clock aria-hidden className="mr-1 inline size-3 align-[-.125em]" />
              {formatDateTime(page.createdAt)}
            </>
          }
          onOpen={() => onOpen(page)}
          isPhoto
          ratio={3 / 4}
          picture={<WebPageThumbnail page={page} isPrivate={space.isPrivate} />}
        />
      ))}
    </div>
  ),
  Row: ({ item, onOpen, space }) => (
    <DriveItemRow
      id={item.id}
      name={item.filename}
      meta={formatDateTime(item.createdAt)}
      onOpen={onOpen}
      picture={<WebPageThumbnail page={item} isPrivate={space.isPrivate} />}
      contextActions={space.isPrivate ? undefined : fileMenuOf(item, onOpen)}
    />
  ),
}

export function WebPageTab(props: DriveTabProps) {
  const [space] = useState(() => props.space.webPages ?? webPageSpace(props.space))
  const [shown, setShown] = useState<DriveItem>()
  const list = useLocalFirstPagedList(space.listOf('webpage', props.folderId))
  const openPage = useOpenWebPage()
  usePicturePrewarm(space.isPrivate ? [] : list.items, ({ thumbnailUrl }) => thumbnailUrl)
  return (
    <MediaTab
      {...props}
      space={space}
      look={WEB_PAGES}
      list={list}
      onOpen={(page) => {
        if (space.readPage) setShown(page)
        else openPage({ token: page.webPageToken ?? '', title: page.filename })
      }}
    >
      {shown && <PrivateWebPageViewer page={shown} space={space} onClose={() => setShown(undefined)} />}
    </MediaTab>
  )
}
