/*
 * Lists the audio files of a folder and opens them in the player. `AudioTab` loads the list for
 * the space and folder and passes it to `MediaTab` together with `AUDIOS`, which draws each file
 * as a tile or a row. A tap pushes the player's route instead of opening something inside the tab.
 */
import { Music } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import type { DriveItem } from '@/services/driveApi'
import { DriveGridCard } from '../files/DriveGrid'
import { DriveItemRow } from '../files/DriveItemRow'
import { fileMenuOf } from '../files/fileMenuOf'
import { factsOf } from '../files/fileTexts'
import type { MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'

/**
 * The title wins over the file name, in line with `hasTitles` below, which makes the rename dialog
 * edit the title. Without a title, "a.mp3" is shown as it is.
 */
const nameOf = ({ title, filename }: DriveItem): string => title || filename || '音频'

const AUDIOS: MediaLook = {
  noun: '音频',
  unit: '个音频',
  fallbackName: 'audio',
  hasTitles: true,
  empty: '上传的音频（音乐等）会显示在这里',
  emptyInVault: '在网盘中把音频设为隐私后会显示在这里',
  // There is no cover in either view, so `space` isn't needed for loading pictures.
  Tile: ({ item, onOpen }) => (
    <DriveGridCard
      id={item.id}
      name={nameOf(item)}
      meta={factsOf(item, 'artist', 'duration', 'size')}
      onOpen={onOpen}
      picture={<Music aria-hidden />}
    />
  ),
  // Same facts as the tile plus the date, and a context menu whose open action is the same as a
  // tap.
  Row: ({ item, onOpen }) => (
    <DriveItemRow
      id={item.id}
      name={nameOf(item)}
      meta={factsOf(item, 'artist', 'duration', 'size', 'date')}
      onOpen={onOpen}
      picture={<Music aria-hidden />}
      contextActions={fileMenuOf(item, onOpen)}
    />
  ),
}

export function AudioTab(props: DriveTabProps) {
  const { space, folderId } = props
  // The folder is part of the request, so only audio from that folder is listed.
  const list = useLocalFirstPagedList(space.listOf('audio', folderId))
  return (
    <MediaTab
      {...props}
      look={AUDIOS}
      list={list}
      onOpen={(item) => appRouter.push(filePlayerAddress(item.id, { autoPlay: true, isPrivate: space.isPrivate }))}
    />
  )
}
