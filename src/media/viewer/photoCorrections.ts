import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { onSessionEnd } from '@/core/session/sessionEnd'

type ShotInfo = Pick<ImageViewerMetadata, 'locationName' | 'shotAt'>

/**
 * The times and places of photos that the user has corrected in the viewer, by file id. The page below the viewer still
 * has the old values. If it opens the photo again, the viewer has to show the corrected ones.
 */
const corrections = new Map<string, { before: ShotInfo; after: ShotInfo }>()
onSessionEnd('traces', () => corrections.clear())

const timeOf = ({ shotAt }: ShotInfo): number => (shotAt ? Date.parse(shotAt) : 0)

/**
 * Whether `known` still has the time and place from before the correction. Some pages open a photo without its place,
 * so a missing place counts as the old one.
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
