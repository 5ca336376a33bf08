import type { VideoProbe } from './probeVideo'

/** A video within these limits is uploaded without compression. */
export const VIDEO_COMPRESS_LIMITS = {
  maxLongEdge: 1280,
  maxShortEdge: 720,
  maxVideoBitsPerSecond: 2_500_000,
  maxDurationSec: 7200,
  maxSizeBytes: 100 * 1024 * 1024,
}

/** The longest duration that is recorded when a video is compressed. */
export const VIDEO_MAX_DURATION_SEC = VIDEO_COMPRESS_LIMITS.maxDurationSec

/** A compressed video has at most 80 MiB, however long it is. */
const MAX_RECORDING_BITS = 80 * 1024 * 1024 * 8

export interface CompressionDecision {
  shouldCompress: boolean
  reason: 'size' | 'unreadable' | 'duration' | 'resolution' | 'bitrate' | null
}

export function shouldCompressVideo(video: VideoProbe & { sizeBytes: number }): CompressionDecision {
  const reason = compressionReason(video)
  return { shouldCompress: reason !== null, reason }
}

function compressionReason({
  sizeBytes,
  durationSec,
  width,
  height,
}: VideoProbe & { sizeBytes: number }): CompressionDecision['reason'] {
  const limits = VIDEO_COMPRESS_LIMITS
  if (sizeBytes > limits.maxSizeBytes) return 'size'
  if (!(sizeBytes > 0) || !isPositive(durationSec)) return 'unreadable'
  if (durationSec > limits.maxDurationSec) return 'duration'
  if (!(width > 0) || !(height > 0)) return 'unreadable'
  if (Math.max(width, height) > limits.maxLongEdge || Math.min(width, height) > limits.maxShortEdge) return 'resolution'
  return (8 * sizeBytes) / durationSec > limits.maxVideoBitsPerSecond ? 'bitrate' : null
}

const isPositive = (value: number): boolean => Number.isFinite(value) && value > 0

export function bitrateForDuration(seconds: number): number {
  const { maxVideoBitsPerSecond } = VIDEO_COMPRESS_LIMITS
  return isPositive(seconds)
    ? Math.min(maxVideoBitsPerSecond, Math.floor(MAX_RECORDING_BITS / seconds))
    : maxVideoBitsPerSecond
}

export function compressBoundsFor(width: number, height: number): { maxWidth: number; maxHeight: number } {
  const { maxLongEdge, maxShortEdge } = VIDEO_COMPRESS_LIMITS
  return height > width
    ? { maxWidth: maxShortEdge, maxHeight: maxLongEdge }
    : { maxWidth: maxLongEdge, maxHeight: maxShortEdge }
}

export const compressedVideoType = (mimeType: string): { mimeType: string; ext: 'webm' | 'mp4' } =>
  mimeType.includes('webm') ? { mimeType: 'video/webm', ext: 'webm' } : { mimeType: 'video/mp4', ext: 'mp4' }
