import { Play, Video } from 'lucide-react'
import { useState } from 'react'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { usePicturePrewarm } from '@/media/images/usePicturePrewarm'
import { ossVideoFrameUrl } from '@/media/video/ossVideoFrameUrl'
import type { DriveItem } from '@/services/driveApi'
import { Spinner } from '@/ui/page/Spinner'
import { TilePicture } from '../album/PhotoRows'
import { DriveItemRow } from '../files/DriveItemRow'
import type { ThumbnailBackfill } from '../files/DriveSpace'
import { DurationBadge } from '../files/DurationBadge'
import { factsOf } from '../files/fileTexts'
import { useVideoOpener } from '../open/useVideoOpener'
import type { MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'
import { PictureTiles } from './PictureTiles'
import { useVideoCoverProgress } from './useVideoCoverProgress'

export const coverOf = ({ thumbnailUrl, url }: DriveItem): string | undefined =>
  thumbnailUrl || (url ? ossVideoFrameUrl(url) : undefined)

const VideoTiles: MediaLook['Tiles'] = ({ items, onOpen, space }) => {
  /** The sizes of the loaded covers, because the server knows the size of only a few videos. */
  const [sizes, setSizes] = useState<Partial<Record<string, { width: number; height: number }>>>({})
  const learn = (id: string) => (width: number, height: number) => {
    const known = sizes[id]
    if (width && height && (known?.width !== width || known.height !== height))
      setSizes((before) => ({ ...before, [id]: { width, height } }))
  }
  return (
    <PictureTiles
      items={items}
      onOpen={onOpen}
      noun="视频"
      sizeOf={({ id }) => sizes[id] ?? { width: 160, height: 90 }}
    >
      {(item) => {
        const cover = coverOf(item)
        return (
          <>
            {cover ? (
              <TilePicture src={cover} isPrivate={space.isPrivate} onSize={learn(item.id)} />
            ) : (
              <Video aria-hidden />
            )}
            <span className="absolute bottom-1 left-1 grid size-5 place-items-center rounded-full bg-black/50 text-white">
              <Play aria-hidden fill="currentColor" size={10} />
            </span>
            <DurationBadge seconds={item.duration} />
          </>
        )
      }}
    </PictureTiles>
  )
}

const VIDEOS: MediaLook = {
  noun: '视频',
  unit: '个视频',
  fallbackName: 'video',
  empty: '发送给管家的视频会收录到这里',
  emptyInVault: '在网盘中把视频设为隐私后会显示在这里',
  Tiles: VideoTiles,
  Row: ({ item, space, ...row }) => {
    const cover = coverOf(item)
    return (
      <DriveItemRow
        {...row}
        id={item.id}
        name={item.filename || '视频'}
        meta={factsOf(item, 'duration', 'size', 'date')}
        picture={cover ? <TilePicture src={cover} isPrivate={space.isPrivate} /> : <Video aria-hidden />}
      />
    )
  },
}

export function VideoTab(props: DriveTabProps) {
  const { space, folderId } = props
  const covers = useVideoCoverProgress({
    ask: async () => {
      let heard: ThumbnailBackfill
      const { fetchPage, pageSize } = space.listOf('video', folderId, (answer) => (heard = answer))
      await fetchPage(1, pageSize)
      return heard
    },
    onDone: () => list.refresh(),
  })
  const list = useLocalFirstPagedList(space.listOf('video', folderId, props.picker ? undefined : covers.hear))
  const { play, player, closeIfGone } = useVideoOpener(space, list.drop)
  usePicturePrewarm(space.isPrivate ? [] : list.items, coverOf)

  return (
    <MediaTab
      {...props}
      look={VIDEOS}
      list={list}
      onOpen={(item) => void play(item)}
      onGone={closeIfGone}
      banner={
        covers.missing > 0 && (
          <p role="status" className="mb-3 flex items-center gap-2 rounded-control bg-fill px-3 py-2.5 text-xs">
            <Spinner />
            正在生成视频封面（剩余 {covers.missing} 个），完成后自动刷新…
          </p>
        )
      }
    >
      {player}
    </MediaTab>
  )
}
