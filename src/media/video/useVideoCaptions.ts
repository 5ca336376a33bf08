import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { useVideoSubtitle, VideoSubtitle } from './useVideoSubtitle'

interface VideoCaptionsOptions {
  subtitle: ReturnType<typeof useVideoSubtitle>
  isPrivate: boolean
  /** Opens the panel where the user can have subtitles extracted. */
  onMissing: () => void
}

/**
 * Turns the captions over the video on and off. If there are none yet, they appear as soon as they have been extracted.
 */
export function useVideoCaptions({ subtitle, isPrivate, onMissing }: VideoCaptionsOptions) {
  const [isOn, setOn] = useState(false)
  const isWanted = useRef(false)
  const turn = (wanted: boolean) => {
    isWanted.current = wanted
    setOn(wanted)
  }
  const toggle = async () => {
    turn(!isOn)
    if (isOn) return
    const known = await subtitle.load()
    if (!known || known.segments.length || !isWanted.current) return
    const canExtract = sayWhyMissing(known, isPrivate)
    if (canExtract) onMissing()
    else turn(false)
  }
  return {
    isOn,
    toggle: () => void toggle(),
    /** Switches the captions off if there are none and none are being extracted. */
    giveUpIfEmpty: (known: VideoSubtitle | undefined) => {
      if (known && !known.segments.length && !known.extracting) turn(false)
    },
  }
}

/** Tells the user why no captions can be shown. Returns true if subtitles can be extracted. */
function sayWhyMissing({ text, failed }: VideoSubtitle, isPrivate: boolean): boolean {
  if (text) toast('该视频字幕没有时间轴，无法在画面显示')
  else if (failed) toast.error('字幕加载失败，请稍后重试')
  else if (isPrivate) toast.error('该视频还没有字幕')
  else {
    toast('该视频还没有字幕，请先提取')
    return true
  }
  return false
}
