import { lazy, Suspense, useEffect } from 'react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'

const OpenImageViewer = lazy(async () => ({ default: (await import('./ImageViewer')).OpenImageViewer }))

/** Shows the pictures that some screen opened. */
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

  return (
    isOpen && (
      <Suspense>
        <OpenImageViewer />
      </Suspense>
    )
  )
}
