import { Capacitor } from '@capacitor/core'
import { useEffect } from 'react'
import { toast } from 'sonner'
import { isNativeApp } from '@/core/platform/platform'
import { useBusy } from '@/ui/form/useBusy'
import { Spinner } from '@/ui/page/Spinner'
import { TileRemoveButton } from '../attach/TileRemoveButton'
import { useComposer } from '../ComposerContext'
import { ensureScreenshotHintSince, readScreenshotFile, useScreenshotHintStore } from './screenshotInbox'

/** Offers to attach the screenshot that was just taken. */
export function ScreenshotHint() {
  const { attachments } = useComposer()
  const { item, consume } = useScreenshotHintStore()
  const { isBusy: isAdding, run } = useBusy()
  if (!item || !attachments) return null

  const use = async () => {
    try {
      attachments.addPicked([await readScreenshotFile(item)])
      consume(item.takenAtMs)
    } catch (failure) {
      // The user sees this text. `run` only logs the error, whose own message isn't meant for users.
      toast.error('读取截图失败，请重试')
      throw failure
    }
  }
  return (
    <div data-testid="screenshot-hint" className="relative mb-2 size-16">
      <button
        type="button"
        data-testid="screenshot-hint-use"
        aria-label="把刚截的图加入待发送"
        title="刚截的图 · 点击加入待发送"
        disabled={isAdding}
        onClick={() => void run(use)}
        className="grid size-full place-items-center overflow-hidden rounded-inner border border-primary-line bg-fill"
      >
        {isAdding ? (
          <Spinner />
        ) : (
          <img src={Capacitor.convertFileSrc(item.uri)} alt="最近截图" className="size-full object-cover" />
        )}
      </button>
      <TileRemoveButton
        label="忽略这张截图"
        testId="screenshot-hint-dismiss"
        disabled={isAdding}
        onRemove={() => consume(item.takenAtMs)}
      />
    </div>
  )
}

/**
 * Rendered on every page. It stores when the app was first started on this device: only later screenshots are offered.
 */
export function ScreenshotHintStart() {
  useEffect(() => {
    if (isNativeApp()) ensureScreenshotHintSince()
  }, [])
  return null
}
