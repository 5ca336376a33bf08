/*
 * Lists the images of a folder, as tiles laid out by their proportions or as rows. Unlike the
 * looks with `Tile`, `IMAGES` hands whole groups of items to `PictureTiles`, which gets the
 * dimensions from `sizeOf`. The list loaded by `ImageTab` also goes to the photo opener, so the
 * viewer works with the same images as the tab.
 */
import { Image } from 'lucide-react'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { usePicturePrewarm } from '@/media/images/usePicturePrewarm'
import type { DriveItem } from '@/services/driveApi'
import { TilePicture } from '../album/PhotoRows'
import { DriveItemRow } from '../files/DriveItemRow'
import { factsOf } from '../files/fileTexts'
import { pictureOf, usePhotoOpener } from '../open/usePhotoOpener'
import type { MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'
import { PictureTiles } from './PictureTiles'

/**
 * Gives images without stored dimensions a 4:3 shape (400 × 300), because the layout needs a size
 * for each item. Zero counts as missing.
 */
const sizeOf = ({ width, height }: DriveItem) => ({ width: width || 400, height: height || 300 })

const IMAGES: MediaLook = {
  noun: '图片',
  unit: '张图片',
  fallbackName: 'image',
  empty: '发送给管家的照片会收录到这里',
  emptyInVault: '在网盘中把图片设为隐私后会显示在这里',
  // Here `onOpen` takes the item, while the `onOpen` of a row is already bound to its item.
  Tiles: ({ items, onOpen, space }) => (
    <PictureTiles items={items} onOpen={onOpen} noun="图片" sizeOf={sizeOf}>
      {(item) => (
        <>
          <TilePicture src={pictureOf(item)} isPrivate={space.isPrivate} />
          {item.livePhotoVideo && <LivePhotoBadge iconSize={14} className="absolute bottom-1.5 left-1.5" />}
        </>
      )}
    </PictureTiles>
  ),
  // `row` carries only `onOpen`, as `item` and `space` are taken out. An image without a picture
  // address gets the icon.
  Row: ({ item, space, ...row }) => (
    <DriveItemRow
      {...row}
      id={item.id}
      name={item.filename || '图片'}
      meta={factsOf(item, 'date', 'size')}
      picture={pictureOf(item) ? <TilePicture src={pictureOf(item)} isPrivate={space.isPrivate} /> : <Image />}
    />
  ),
}

export function ImageTab(props: DriveTabProps) {
  const { space, folderId } = props
  const list = useLocalFirstPagedList(space.listOf('image', folderId))
  // Uses `pictureOf` like the tiles, so the same addresses are loaded early. For a private space
  // nothing is loaded ahead.
  usePicturePrewarm(space.isPrivate ? [] : list.items, pictureOf)
  const open = usePhotoOpener(space, list)
  return <MediaTab {...props} look={IMAGES} list={list} onOpen={(item) => void open(item)} />
}
