/*
 * Lets the user move and zoom an image behind a fixed window and returns the visible part as a new
 * image. The picture's natural size and the window's size must both be known before a framing, a
 * scale and an offset in window pixels, can exist. Wheel, drag and pinch only change that framing,
 * and the picture follows through a CSS transform. On confirmation the framing is converted into a
 * rectangle in image pixels, drawn on a canvas and handed to the parent.
 */
import { useEffect, useEffectEvent, useRef, useState, type PointerEvent } from 'react'
import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { clampOffset, cropOf, firstFraming, windowOf, zoomTo, type Framing, type Point, type Size } from './cropFrame'

interface ImageCropDialogProps {
  /** The dialog is open while there is a file. */
  file: File | undefined
  /**
   * Called on cancelling and after a successful confirmation. The parent must clear the file here,
   * since the dialog has no open state of its own.
   */
  onClose: () => void
  /** The dialog closes when this resolves. If it rejects, the dialog stays open with the same crop. */
  onConfirm: (cropped: Blob) => Promise<void>
}

/** Crops an image for the cover, with the ratio 16:9. */
export function ImageCropDialog({ file, onClose, onConfirm }: ImageCropDialogProps) {
  // Kept here and not in the form, because the dialog must also ignore attempts to close it while
  // the crop is being saved.
  const saving = useBusy()
  return (
    <Dialog open={!!file} onOpenChange={() => saving.isBusy || onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>裁剪封面</DialogTitle>
        </DialogHeader>
        {file && <CropForm file={file} onClose={onClose} onConfirm={onConfirm} {...saving} />}
      </DialogContent>
    </Dialog>
  )
}

/**
 * The factor for one wheel event. Zooming out divides by it, so one turn in and one turn out give
 * the same scale again, unless a limit is reached.
 */
const WHEEL_STEP = 1.08

type CropFormProps = ImageCropDialogProps & ReturnType<typeof useBusy> & { file: File }

function CropForm({ file, onClose, onConfirm, isBusy, run }: CropFormProps) {
  const picture = useRef<HTMLImageElement>(null)
  // The address arrives asynchronously, so the file may have changed or the form may be gone by
  // then. The flag stops a late address from replacing a newer picture.
  useEffect(() => {
    const image = picture.current!
    const address = createSafeObjectUrl(file)
    let isWanted = true
    void address.then((url) => {
      if (isWanted) image.src = url
    })
    // Waits for the address even if it hasn't arrived yet. Otherwise its object URL would never be
    // released and would keep the file in memory.
    return () => {
      isWanted = false
      void address.then((url) => URL.revokeObjectURL(url))
    }
  }, [file])

  const viewport = useRef<HTMLDivElement>(null)
  const [image, setImage] = useState<Size>()
  const [view, setView] = useState<Size>()
  const [framing, setFraming] = useState<Framing>()
  // A new image or a new size of the dialog resets the crop.
  const [framed, setFramed] = useState<{ image?: Size; view?: Size }>({})
  // Sets state during rendering, so React renders again before showing a framing that belongs to
  // the old sizes. The sizes are compared by identity, and storing them in `framed` ends the
  // repetition.
  if (image && view && (framed.image !== image || framed.view !== view)) {
    setFramed({ image, view })
    setFraming(firstFraming(image, view))
  }

  useEffect(() => {
    const box = viewport.current!
    // Returns the known object if the width is 0 or unchanged. A new object with the same size
    // would reset the user's crop. The height is calculated from the width because clientHeight is
    // rounded.
    const measure = () =>
      setView((known) => (box.clientWidth && box.clientWidth !== known?.width ? windowOf(box.clientWidth) : known))
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(box)
    return () => sizes.disconnect()
  }, [])

  // Converts to the window's own coordinates, which the offset and the zoom anchor also use.
  const pointIn = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => {
    const box = viewport.current!.getBoundingClientRect()
    return { x: clientX - box.left, y: clientY - box.top }
  }
  // Works from the latest framing, so several events before the next render add up instead of
  // overwriting each other.
  const zoom = (factor: number, anchor: Point) =>
    setFraming((now) => now && image && view && zoomTo(now, now.scale * factor, anchor, image, view))

  // The wheel listener is attached only once. As an effect event, this still sees the current
  // image and window size.
  const zoomByWheel = useEffectEvent((event: WheelEvent) =>
    zoom(event.deltaY < 0 ? WHEEL_STEP : 1 / WHEEL_STEP, pointIn(event)),
  )
  useEffect(() => {
    const box = viewport.current!
    // React's wheel listener is passive, so it couldn't prevent the dialog from scrolling.
    const turn = (event: WheelEvent) => {
      event.preventDefault()
      zoomByWheel(event)
    }
    box.addEventListener('wheel', turn, { passive: false })
    return () => box.removeEventListener('wheel', turn)
  }, [])

  // The last position of each pressed pointer. It is a ref because a change here needs no
  // rendering by itself.
  const fingers = useRef(new Map<number, Point>())
  const press = (event: PointerEvent<HTMLDivElement>) => {
    // Keeps move and release events coming when the pointer leaves the window during a drag.
    event.currentTarget.setPointerCapture(event.pointerId)
    fingers.current.set(event.pointerId, pointIn(event))
  }
  // A mouse that only hovers has no stored position and is ignored. Each event moves one pointer,
  // so in a pinch both fingers contribute their share in turn.
  const move = (event: PointerEvent) => {
    const before = fingers.current.get(event.pointerId)
    if (!before || !image || !view) return
    const now = pointIn(event)
    const other = [...fingers.current].find(([id]) => id !== event.pointerId)?.[1]
    fingers.current.set(event.pointerId, now)
    if (other) {
      // The distance before and after this move gives the factor: from 100 to 110 pixels zooms by
      // 1.1 around the middle of the fingers. A distance of 0 can't be divided by and is skipped.
      const spread = Math.hypot(before.x - other.x, before.y - other.y)
      const middle = { x: (now.x + other.x) / 2, y: (now.y + other.y) / 2 }
      if (spread > 0) zoom(Math.hypot(now.x - other.x, now.y - other.y) / spread, middle)
      return
    }
    setFraming((current) => {
      if (!current) return current
      const { scale, offset } = current
      // Adds only the distance since the last event: from x 50 to 58 moves the picture 8 pixels to
      // the right, before clampOffset limits the result.
      const moved = { x: offset.x + now.x - before.x, y: offset.y + now.y - before.y }
      return { scale, offset: clampOffset(moved, scale, image, view) }
    })
  }
  // Also runs when the browser cancels a pointer. A finger left in the map would turn the next
  // drag into a pinch.
  const lift = ({ pointerId }: PointerEvent) => fingers.current.delete(pointerId)

  const confirm = async () => {
    if (!framing || !image || !view || !picture.current) return
    const crop = cropOf(framing, image, view)
    // Drawing is part of the same task as onConfirm, so a failure in either one keeps the form
    // open.
    if (await run(async () => onConfirm(await drawCrop(picture.current!, crop)), '裁剪失败')) onClose()
  }
  return (
    <>
      <div
        ref={viewport}
        inert={isBusy}
        onPointerDown={press}
        onPointerMove={move}
        onPointerUp={lift}
        onPointerCancel={lift}
        className="relative aspect-video w-full cursor-grab touch-none overflow-hidden rounded-inner bg-fill select-none"
      >
        <img
          ref={picture}
          alt="待裁剪封面"
          draggable={false}
          onLoad={({ currentTarget }) =>
            setImage({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
          }
          className="absolute top-0 left-0 max-w-none origin-top-left"
          style={
            framing && {
              transform: `translate(${framing.offset.x}px, ${framing.offset.y}px) scale(${framing.scale})`,
            }
          }
        />
        <div aria-hidden className="pointer-events-none absolute inset-0">
          <i className="absolute inset-y-0 left-1/3 w-1/3 border-x border-white/40" />
          <i className="absolute inset-x-0 top-1/3 h-1/3 border-y border-white/40" />
        </div>
      </div>
      <DialogFooter>
        <Button variant="secondary" disabled={isBusy} onClick={onClose}>
          取消
        </Button>
        <Button disabled={!framing} busy={isBusy} onClick={() => void confirm()}>
          {isBusy ? '处理中...' : '确认裁剪'}
        </Button>
      </DialogFooter>
    </>
  )
}

const QUALITY = 0.92

/**
 * Draws from the original pixels, not from the scaled picture on the screen, so the zoom on screen
 * costs no sharpness.
 */
async function drawCrop(picture: HTMLImageElement, crop: ReturnType<typeof cropOf>): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = crop.outWidth
  canvas.height = crop.outHeight
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas 不可用')
  context.imageSmoothingQuality = 'high'
  // The first four numbers select the part of the image, the last four the whole canvas. An
  // unzoomed image of 4000 × 3000 uses 4000 × 2250 from y 375 and shrinks it to 1280 × 720.
  context.drawImage(picture, crop.x, crop.y, crop.width, crop.height, 0, 0, crop.outWidth, crop.outHeight)
  // toBlob reports through a callback and passes null if the image can't be encoded, so this is
  // turned into an error below.
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/webp', QUALITY))
  if (!blob) throw new Error('图片处理失败')
  return blob
}
