import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'

/** The video of a live photo. It is loaded when the user first plays it. */
export function useLivePhoto({ livePhotoVideoUrl, livePhotoVideoLoader }: ImageViewerMetadata, slide: number) {
  const [loaded, setLoaded] = useState<{ slide: number; url: string }>()
  const [playingSlide, setPlayingSlide] = useState<number>()
  const [loadingSlide, setLoadingSlide] = useState<number>()
  const present = useRef(slide)
  useEffect(() => {
    present.current = slide
    return () => void (present.current = -1)
  }, [slide])

  const videoUrl = livePhotoVideoUrl ?? (loaded?.slide === slide ? loaded.url : undefined)
  const play = async () => {
    if (videoUrl || !livePhotoVideoLoader) return setPlayingSlide(slide)
    setLoadingSlide(slide)
    let url = ''
    try {
      url = await livePhotoVideoLoader()
    } catch (failure) {
      appLogger.error('[ImageViewer] 实况视频解密失败', { error: String(failure) })
    }
    setLoadingSlide(undefined)
    if (present.current !== slide) return
    if (!url) {
      sayFailed()
      return
    }
    setLoaded({ slide, url })
    setPlayingSlide(slide)
  }
  const isPlaying = playingSlide === slide && videoUrl !== undefined
  const stop = () => setPlayingSlide(undefined)
  return {
    exists: Boolean(videoUrl ?? livePhotoVideoLoader),
    videoUrl,
    isPlaying,
    isLoading: loadingSlide === slide,
    toggle: () => (isPlaying ? stop() : void play()),
    stop,
    /** Call when the video can't be played. The next attempt loads it again. */
    fail: () => {
      sayFailed()
      setLoaded(undefined)
      stop()
    },
  }
}

const sayFailed = () => void toast.error('实况视频加载失败，请重试')
