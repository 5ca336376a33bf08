import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { onSessionEnd } from '@/core/session/sessionEnd'

type ShotInfo = Pick<ImageViewerMetadata, 'locationName' | 'shotAt'>

/**
 * The corrections made in the viewer, by file id. The screen below the viewer still has the old metadata. If it opens
 * the photo again, the viewer applies the correction again.
 */
const corrections = new Map<string, { before: ShotInfo; after: ShotInfo }>()
onSessionEnd('traces', () => corrections.clear())

const timeOf = ({ shotAt }: ShotInfo): number => (shotAt ? Date.parse(shotAt) : 0)

/**
 * Whether a screen's metadata (`known`) is older than the correction. The screen may not know the place, because only
 * the viewer looks it up.
 */
const isFromBefore = (known: ShotInfo, before: ShotInfo): boolean =>
  timeOf(known) === timeOf(before) && (!known.locationName || known.locationName === before.locationName)

/** Stores a correction. `change` contains only the corrected fields. */
export function keepCorrection(fileId: string, before: ShotInfo, change: ShotInfo): void {
  const earlier = corrections.get(fileId)
  const isNext = earlier && isFromBefore({ ...earlier.before, ...earlier.after }, before)
  corrections.set(fileId, isNext ? { ...earlier, after: { ...earlier.after, ...change } } : { before, after: change })
}

/** Applies the stored correction, unless the screen has loaded newer metadata. */
export function withCorrection<T extends ImageViewerMetadata>(known: T): T {
  const correction = known.fileId ? corrections.get(known.fileId) : undefined
  return correction && isFromBefore(known, correction.before) ? { ...known, ...correction.after } : known
}
