/*
 * Shows the files of all categories in one list and picks the right look and opener for each.
 * `useAllFiles` supplies the list and, separately, the photos for the photo viewer. `ALL_FILES`
 * tells `MediaTab` how to draw a tile or a row, with `Thumbnail` and `factsOfAny` branching on the
 * category. A tap comes back to `open` in `AllTab`, which branches the same way. The player and
 * the file sheets are rendered as children of `MediaTab`, next to the list they belong to.
 */
import { Image, Music, Play, Video } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { usePicturePrewarm } from '@/media/images/usePicturePrewarm'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import type { DriveCategory, DriveItem } from '@/services/driveApi'
import { TilePicture } from '../album/PhotoRows'
import { DriveGridCard } from '../files/DriveGrid'
import { DriveItemRow } from '../files/DriveItemRow'
import type { DriveSpace } from '../files/DriveSpace'
import { DurationBadge } from '../files/DurationBadge'
import { FileIcon } from '../files/FileIcon'
import { fileMenuOf } from '../files/fileMenuOf'
import { factsOf, kindOf } from '../files/fileTexts'
import { useFileOpener } from '../open/useFileOpener'
import { pictureOf, usePhotoOpener } from '../open/usePhotoOpener'
import { useVideoOpener } from '../open/useVideoOpener'
import { WebPageThumbnail } from '../webpages/WebPageThumbnail'
import { allFileLists } from './driveSpace'
import { choiceOf, type MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'
import { useAllFiles } from './useAllFiles'
import { coverOf } from './VideoTab'

/**
 * A file without a name is shown with the name of its kind.
 */
const nameOf = (item: DriveItem): string => item.filename || kindOf(item)

/**
 * Also passed to the prewarming in `AllTab`, so the pictures loaded early are the same ones that
 * the tiles ask for.
 */
function thumbnailOf(item: DriveItem): string | undefined {
  if (item.category === 'image') return pictureOf(item)
  return item.category === 'video' ? coverOf(item) : item.thumbnailUrl
}

/**
 * The facts shown after the kind. A category that isn't listed gets only its size. The empty array
 * for web pages counts as an entry, so they don't fall back to the size.
 */
const FACTS: Partial<Record<DriveCategory, readonly ('size' | 'duration')[]>> = {
  webpage: [],
  video: ['size', 'duration'],
}

/**
 * A video row asks for size, duration and date, a web page row only for the date. A web page tile
 * has no facts at all, and the filter drops the empty part so that no separator is left behind the
 * kind.
 */
const factsOfAny = (item: DriveItem, ...more: 'date'[]): string =>
  [kindOf(item), factsOf(item, ...(FACTS[item.category] ?? ['size']), ...more)].filter(Boolean).join(' · ')

/**
 * Tries the sources in a fixed order: web page preview, picture, file icon, category icon. The
 * order also narrows the type, since the icon lookup at the end has no entries for `webpage` and
 * `file`.
 */
function Thumbnail({ item, space }: { item: DriveItem; space: DriveSpace }) {
  const { category } = item
  if (category === 'webpage') return <WebPageThumbnail page={item} isPrivate={space.isPrivate} />
  // Audio is left out here, so it gets the music icon even if it has a `thumbnailUrl`.
  const picture = category !== 'file' && category !== 'audio' && thumbnailOf(item)
  if (picture) return <TilePicture src={picture} isPrivate={space.isPrivate} />
  if (category === 'file') return <FileIcon name={item.filename} />
  // Reached by audio, and by images and videos without a picture.
  const Icon = { image: Image, video: Video, audio: Music }[category]
  return <Icon aria-hidden />
}

/**
 * `Tile` and `Row` refer to this constant itself and to `PlayMark` further down. That works
 * because they run only on rendering, when the whole module has been evaluated. `mixes` makes
 * `choiceOf` treat web pages differently from the other files.
 */
const ALL_FILES: MediaLook = {
  noun: '文件',
  unit: '个文件',
  fallbackName: 'file',
  empty: '用上传入口加入第一份资料，保存后就能在这里查看',
  emptyInVault: '在网盘中把文件设为隐私后会显示在这里',
  mixes: true,
  // The play mark needs a cover beneath it. A video without one already shows the video icon,
  // which the mark would cover.
  Tile: ({ item, onOpen, space }) => (
    <DriveGridCard
      id={item.id}
      name={nameOf(item)}
      meta={factsOfAny(item)}
      onOpen={onOpen}
      isPhoto={item.category === 'image' || item.category === 'video' || item.category === 'webpage'}
      choice={choiceOf(item, ALL_FILES)}
      picture={
        <>
          <Thumbnail item={item} space={space} />
          {item.category === 'video' && thumbnailOf(item) && <PlayMark duration={item.duration} />}
          {item.livePhotoVideo?.url && <LivePhotoBadge iconSize={14} className="absolute bottom-1.5 left-1.5" />}
        </>
      }
    />
  ),
  // Rows have room for the date, which the tiles leave out.
  Row: ({ item, onOpen, space }) => (
    <DriveItemRow
      id={item.id}
      name={nameOf(item)}
      meta={factsOfAny(item, 'date')}
      onOpen={onOpen}
      choice={choiceOf(item, ALL_FILES)}
      picture={<Thumbnail item={item} space={space} />}
      contextActions={fileMenuOf(item, onOpen)}
    />
  ),
}

/**
 * Centered over the cover by `inset-0` with `m-auto`, so the tile's picture area has to be the
 * positioned parent.
 */
const PlayMark = ({ duration }: { duration?: number }) => (
  <>
    <span className="absolute inset-0 m-auto grid size-8 place-items-center rounded-full bg-black/50 text-white">
      <Play aria-hidden fill="currentColor" size={14} />
    </span>
    <DurationBadge seconds={duration} />
  </>
)

/** All files of a folder, newest first. Each type opens as in its own tab. */
export function AllTab(props: DriveTabProps) {
  const { space, folderId } = props
  // `photos` is split off because only the photo opener needs it. The rest is the list that
  // `MediaTab` expects.
  const { photos, ...list } = useAllFiles(allFileLists(folderId))
  // Pictures of a private space aren't loaded ahead. The hook still runs with an empty array,
  // because hooks can't be called conditionally.
  usePicturePrewarm(space.isPrivate ? [] : list.items, thumbnailOf)

  const openPhoto = usePhotoOpener(space, photos)
  const { play, player, closeIfGone } = useVideoOpener(space, list.drop)
  const { openFile, fileSheets } = useFileOpener(space)
  const openPage = useOpenWebPage()
  // Audio leaves the page for the player route, and the others go through their openers. The last
  // branch takes every remaining category, so a new one would be opened as a plain file.
  const open = (item: DriveItem) => {
    const { category, id, webPageToken = '', filename } = item
    if (category === 'image') void openPhoto(item)
    else if (category === 'video') void play(item)
    else if (category === 'audio') appRouter.push(filePlayerAddress(id, { autoPlay: true, isPrivate: space.isPrivate }))
    else if (category === 'webpage') openPage({ token: webPageToken, title: filename })
    else void openFile(item)
  }
  return (
    <MediaTab {...props} look={ALL_FILES} list={list} onOpen={open} onGone={closeIfGone}>
      {player}
      {fileSheets}
    </MediaTab>
  )
}
