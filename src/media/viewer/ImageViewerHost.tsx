import { useEffect, useRef, useState, type ComponentType } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { usePageKey } from '@/core/navigation/usePageKey'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { Spinner } from '@/ui/page/Spinner'

/** Renders the viewer when a screen opens pictures in `useImageViewerStore`. */
export function ImageViewerHost() {
  const isOpen = useImageViewerStore((store) => store.isOpen)

  useEffect(() => {
    const closePrivate = () => {
      const { state, close } = useImageViewerStore.getState()
      if (state?.vaultMode) close()
    }
    window.addEventListener('vault:locked', closePrivate)
    return () => window.removeEventListener('vault:locked', closePrivate)
  }, [])

  // When the user leaves the page or folder, for example with the browser's Back, the pictures opened there are closed.
  const place = usePageKey()
  const seenPlace = useRef(place)
  useEffect(() => {
    if (seenPlace.current !== place) useImageViewerStore.getState().close()
    seenPlace.current = place
  }, [place])

  return isOpen && <LateViewer />
}

/** Loads the viewer's code when the first picture is opened. This may fail after a new release or offline. */
function LateViewer() {
  const close = useImageViewerStore((store) => store.close)
  const [Viewer, setViewer] = useState<ComponentType>()
  useEffect(() => {
    import('./ImageViewer').then(
      ({ OpenImageViewer }) => setViewer(() => OpenImageViewer),
      (failure: unknown) => {
        appLogger.warn('[ImageViewer] 组件加载失败', { error: failureText(failure) })
        earlyToast.error('图片暂时打不开，请刷新后重试')
        close()
      },
    )
  }, [close])
  if (Viewer) return <Viewer />
  return (
    <div
      onClick={close}
      className="fixed inset-0 z-alert grid place-content-center justify-items-center gap-3 bg-black/95 text-sm text-white"
    >
      <Spinner />
      正在打开图片…
    </div>
  )
}
