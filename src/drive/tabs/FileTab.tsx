/*
 * Lists the documents of a folder, both attachments and generated office files. `FileTab` loads
 * the list and passes it to `MediaTab` with `FILES` as the look. A tap goes to `openFile`, and
 * whatever that opens is rendered through `fileSheets`, so the two must stay together.
 */
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import type { DriveItem } from '@/services/driveApi'
import { DriveGridCard } from '../files/DriveGrid'
import { DriveItemRow } from '../files/DriveItemRow'
import { FileIcon } from '../files/FileIcon'
import { fileMenuOf } from '../files/fileMenuOf'
import { factsOf } from '../files/fileTexts'
import { useFileOpener } from '../open/useFileOpener'
import type { MediaLook } from './MediaLook'
import { MediaTab, type DriveTabProps } from './MediaTab'

const nameOf = ({ filename }: DriveItem): string => filename || '文件'
/**
 * Only `office-doc` counts as generated. Any other type, or none, is labelled as an attachment.
 */
const sourceOf = ({ fileType }: DriveItem): string => (fileType === 'office-doc' ? 'AI 文档' : '附件')

const FILES: MediaLook = {
  noun: '文件',
  unit: '个文件',
  fallbackName: 'file',
  empty: '聊天中上传的文档、AI 生成的办公文档会收录到这里',
  emptyInVault: '在网盘中把文档设为隐私后会显示在这里',
  // The icon gets the real `filename`, not the fallback from `nameOf`.
  Tile: ({ item, onOpen }) => (
    <DriveGridCard
      id={item.id}
      name={nameOf(item)}
      meta={`${sourceOf(item)} · ${factsOf(item, 'size')}`}
      onOpen={onOpen}
      picture={<FileIcon name={item.filename} />}
    />
  ),
  // The source comes first in both views, so a generated document reads "AI 文档 · " followed by its
  // size and date.
  Row: ({ item, onOpen }) => (
    <DriveItemRow
      id={item.id}
      name={nameOf(item)}
      meta={`${sourceOf(item)} · ${factsOf(item, 'size', 'date')}`}
      onOpen={onOpen}
      picture={<FileIcon name={item.filename} />}
      contextActions={fileMenuOf(item, onOpen)}
    />
  ),
}

export function FileTab(props: DriveTabProps) {
  const list = useLocalFirstPagedList(props.space.listOf('file', props.folderId))
  // Takes the space, so files are opened in the same space that the list was loaded from.
  const { openFile, fileSheets } = useFileOpener(props.space)
  return (
    <MediaTab {...props} look={FILES} list={list} onOpen={(item) => void openFile(item)}>
      {fileSheets}
    </MediaTab>
  )
}
