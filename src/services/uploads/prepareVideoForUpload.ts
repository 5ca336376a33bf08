import { appLogger } from '@/core/log/appLogger'
import { compressVideo } from '@/core/upload/media/compressVideo'
import { probeVideoFile } from '@/core/upload/media/probeVideo'
import {
  bitrateForDuration,
  compressBoundsFor,
  compressedVideoType,
  shouldCompressVideo,
  VIDEO_MAX_DURATION_SEC,
} from '@/core/upload/media/videoCompressionRules'

export interface PreparedVideo {
  file: File
  /** Whole seconds, 0 when unknown. */
  duration: number
}

interface Preparation {
  onStart: () => void
  onProgress: (percent: number) => void
  /** Also called if no compression was needed. Both files are then the original. */
  onCompressed?: (file: File, picked: File) => void | Promise<void>
  onCompressFailed?: (picked: File) => void
}

/** Compresses a video that is too large. If this device can't do that, returns the original. */
export async function prepareVideoForUpload(
  picked: File,
  { onStart, onProgress, onCompressed, onCompressFailed }: Preparation,
): Promise<PreparedVideo> {
  const probe = await probeVideoFile(picked)
  const { durationSec, width, height } = probe
  const unchanged = { file: picked, duration: Math.round(durationSec) }
  const { shouldCompress, reason } = shouldCompressVideo({ ...probe, sizeBytes: picked.size })
  if (!shouldCompress) {
    await onCompressed?.(picked, picked)
    return unchanged
  }
  const details = { reason, size: picked.size, duration: durationSec, width, height }
  appLogger.info('[Upload] video needs compress', details)
  onStart()
  try {
    const { blob, hasAudio } = await compressVideo(picked, {
      ...compressBoundsFor(width, height),
      maxDurationSec: VIDEO_MAX_DURATION_SEC,
      videoBitsPerSecond: bitrateForDuration(durationSec),
      onProgress,
    })
    const { mimeType, ext } = compressedVideoType(blob.type)
    const file = new File([blob], picked.name.replace(/\.[^.]*$/, `.${ext}`), { type: mimeType })
    // Some browsers don't write the duration into the compressed file. Then the original's duration is used, up to the
    // maximum.
    const seconds = (await probeVideoFile(file)).durationSec || Math.min(durationSec, VIDEO_MAX_DURATION_SEC)
    const duration = Math.round(seconds)
    appLogger.info('[Upload] video compressed', { before: picked.size, after: file.size, duration, hasAudio })
    await onCompressed?.(file, picked)
    return { file, duration }
  } catch (error) {
    appLogger.warn('[Upload] video compress failed, fallback to original', { error: String(error) })
    onCompressFailed?.(picked)
    return unchanged
  }
}
