import { X } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { corsMediaSource } from '@/core/platform/corsMedia'
import { getPortalRoot } from '@/ui/overlays/portalRoot'

interface FullscreenVideoPlayerProps {
  src: string
  poster?: string
  filename?: string
  onClose: () => void
}

/** One film over the whole window. */
export function FullscreenVideoPlayer({ src, poster, filename, onClose }: FullscreenVideoPlayerProps) {
  const closeButton = useRef<HTMLButtonElement>(null)
  useBackInterceptor(() => {
    onClose()
    return true
  })
  useEffect(() => {
    const opener = document.activeElement
    closeButton.current?.focus()
    return () => {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [])

  const root = getPortalRoot('video-player')
  if (!root) return null
  return createPortal(
    <div
      role="dialog"
      aria-modal="true"
      aria-label={filename ?? '视频'}
      onKeyDown={({ key }) => key === 'Escape' && onClose()}
      onClick={(event) => event.stopPropagation()}
      className="fixed inset-0 z-alert bg-black"
    >
      <video
        {...corsMediaSource(src)}
        poster={poster}
        controls
        autoPlay
        playsInline
        className="size-full object-contain"
      />
      <button
        ref={closeButton}
        type="button"
        aria-label="关闭全屏"
        onClick={onClose}
        className="absolute top-[calc(var(--safe-area-top)+12px)] right-3 grid size-11 place-items-center rounded-full bg-black/50 text-white"
      >
        <X size={20} />
      </button>
    </div>,
    root,
  )
}
