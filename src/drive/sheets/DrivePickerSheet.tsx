/*
 * Lets the user collect drive files for a chat message and hands them over together.
 * `DriveBrowser` reports each tapped file to `toggle`, which adds it to `picked` or removes it.
 * The count in the header, the confirm button and the marks in the browser all derive from that
 * one array. The picks live only in this component, so closing without confirming passes nothing
 * on.
 */
import { useState } from 'react'
import { toReferencedMedia, type ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { DrivePickerProps } from '@/chat/screen/composer/attach/drivePicker'
import type { DriveItem } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DriveBrowser } from '../page/DriveBrowser'
import { useOwnDrivePlace } from '../place/DrivePlace'

/** The whole drive in a sheet, to pick files of all types for a chat message. */
export function DrivePickerSheet({ onClose, onConfirm }: DrivePickerProps) {
  // State instead of a ref, because `DriveBrowser` needs a rerender to receive the scroll
  // container once the sheet has mounted it.
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const place = useOwnDrivePlace({ tab: 'images', folderId: null })
  // Kept as references that are ready for the chat, in the order of picking. It isn't tied to the
  // tab or folder on display, so picks from several places add up.
  const [picked, setPicked] = useState<ReferencedMedia[]>([])
  const toggle = (item: DriveItem) =>
    setPicked((all) => {
      // The filter doubles as the test for whether the file was picked. With a and b picked,
      // toggling a leaves [b], which is shorter, so that is the result. Toggling c removes
      // nothing, so c is appended: [a, b, c].
      const others = all.filter(({ fileId }) => fileId !== item.id)
      return others.length < all.length ? others : [...all, toReferencedMedia(item)]
    })
  return (
    <BottomSheet
      open
      onClose={onClose}
      ariaLabel="从网盘选择素材"
      description="引用网盘里的图片/视频/音频/文档/网页到对话"
      className="not-data-[sheet-presentation=drawer]:h-[82dvh] not-data-[sheet-presentation=drawer]:max-h-[88dvh]"
      contentRef={setColumn}
      title={
        <span className="flex items-center gap-2">
          <VelmorineDrive size={20} />
          从网盘选择
        </span>
      }
      subtitle={
        <span className="block text-balance wrap-anywhere break-keep">
          引用网盘里的各种资源到对话，管家可直接使用；各分类均可多选。
        </span>
      }
      hasCloseButton={false}
      headerActions={
        picked.length > 0 && (
          <span role="status" className="pr-3 text-sm text-muted-foreground tabular-nums">
            已选 {picked.length} 项
          </span>
        )
      }
      footer={
        <>
          <Button variant="outline" className="flex-1" onClick={onClose}>
            取消
          </Button>
          <Button
            className="flex-2"
            disabled={!picked.length}
            onClick={() => {
              // The picks are handed over before the sheet closes. The button is disabled while
              // nothing is picked, so `onConfirm` doesn't get an empty array.
              onConfirm(picked)
              onClose()
            }}
          >
            确认{picked.length > 0 && `(${picked.length})`}
          </Button>
        </>
      }
    >
      <DriveBrowser
        isInSheet
        canSwipe
        place={place}
        scrollContainer={column}
        picker={{ pickedIds: new Set(picked.map(({ fileId }) => fileId)), onToggle: toggle }}
      />
    </BottomSheet>
  )
}
