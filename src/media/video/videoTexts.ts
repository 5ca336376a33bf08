import { twoDigits } from '@/core/text/twoDigits'

const DEFAULT_THUMB = { width: 220, height: 260 }

/** The size of a video's poster. The width of a wide video is limited, and the height of a tall one. */
export function videoThumbSize(width = 0, height = 0): { width: number; height: number } {
  if (!(width > 0 && height > 0)) return DEFAULT_THUMB
  const ratio = width / height
  if (ratio > 1) {
    const shown = Math.min(width, 260)
    return { width: shown, height: Math.round(shown / ratio) }
  }
  const shown = Math.min(height, 300)
  return { width: Math.max(80, Math.round(shown * ratio)), height: shown }
}

/** Formats a duration as mm:ss. The text is empty if the duration is unknown. */
export function formatVideoDuration(seconds?: number): string {
  if (!seconds || !Number.isFinite(seconds) || seconds <= 0) return ''
  const whole = Math.round(seconds)
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`
}

/** Formats a player's time as mm:ss. An unknown time is 00:00. */
export function formatMediaClock(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`
}
