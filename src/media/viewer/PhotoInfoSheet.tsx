import { useId, useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { albumImagesApi } from '@/media/album/albumImagesApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import { keepCorrection } from './photoCorrections'
import { composeShotAt, splitShotAt, toLocalMinuteString } from './shotTime'
import { VIEWER_SHEET_PROPS } from './viewerSheetProps'
import { updatePictureMetadata } from './viewerSlides'

interface PhotoInfoSheetProps {
  open: boolean
  onClose: () => void
  metadata: ImageViewerMetadata
}

export const PhotoInfoSheet = ({ open, ...props }: PhotoInfoSheetProps) => open && <OpenPhotoInfoSheet {...props} />

function OpenPhotoInfoSheet({ metadata, onClose }: Omit<PhotoInfoSheetProps, 'open'>) {
  const { fileId } = metadata
  const placeId = useId()
  // Undefined until the user changes the field. An unchanged time isn't saved, because it would lose its seconds.
  const [typedPlace, setTypedPlace] = useState<string>()
  const [chosenTime, setChosenTime] = useState<string>()
  const locationName = typedPlace ?? metadata.locationName ?? ''
  const shotAt = chosenTime ?? metadata.shotAt
  const { isBusy, run } = useBusy()
  const { date, time } = splitShotAt(toLocalMinuteString(shotAt))

  const save = async (event: FormEvent) => {
    event.preventDefault()
    if (!fileId) return
    if (typedPlace === undefined && chosenTime === undefined) return onClose()
    const isSaved = await run(async () => {
      // Only changed fields are sent. Otherwise a time or place that is missing in `metadata` would be deleted.
      const place = typedPlace !== undefined && { locationName: typedPlace.trim() }
      await albumImagesApi.updateImage(fileId, {
        ...place,
        ...(chosenTime !== undefined && { shotAt: chosenTime ? new Date(chosenTime) : null }),
      })
      const correction = {
        ...place,
        ...(chosenTime !== undefined && { shotAt: chosenTime || undefined }),
      }
      keepCorrection(fileId, metadata, correction)
      updatePictureMetadata(fileId, () => correction)
      toast.success('照片信息已更新')
      appLogger.info('[ImageViewer] 照片信息更新成功')
    }, '保存失败，请重试')
    if (isSaved) onClose()
  }
  return (
    <BottomSheet
      {...VIEWER_SHEET_PROPS}
      open
      isBusy={isBusy}
      onClose={onClose}
      title="编辑照片信息"
      subtitle="仅支持修改拍摄时间和地点"
    >
      <form onSubmit={(event) => void save(event)} className="grid gap-4">
        <div className="grid gap-2">
          <Label>拍摄时间</Label>
          <div className="grid grid-cols-2 gap-2">
            <DatePickerField
              value={date}
              onChange={(next) => setChosenTime(next && composeShotAt(next, time, next))}
              title="选择拍摄日期"
              allowClear={Boolean(date)}
              layerClassName="z-command"
            />
            <TimePickerField
              value={time}
              onChange={(next) => setChosenTime(composeShotAt(date, next, toLocalDateKey()))}
              title="选择拍摄时间"
              layerClassName="z-command"
            />
          </div>
        </div>
        <div className="grid gap-2">
          <Label htmlFor={placeId}>拍摄地点</Label>
          <Input
            id={placeId}
            value={locationName}
            placeholder="输入拍摄地点"
            onChange={({ target }) => setTypedPlace(target.value)}
          />
        </div>
        <div className="flex gap-3">
          <Button variant="secondary" disabled={isBusy} onClick={onClose} className="flex-1">
            取消
          </Button>
          <Button type="submit" busy={isBusy} className="flex-2">
            {isBusy ? '保存中...' : '保存'}
          </Button>
        </div>
      </form>
    </BottomSheet>
  )
}
