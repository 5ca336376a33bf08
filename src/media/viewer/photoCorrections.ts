import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { onSessionEnd } from '@/core/session/sessionEnd'

type ShotInfo = Pick<ImageViewerMetadata, 'locationName' | 'shotAt'>

/** Screens hold what was known of a photo when they loaded it. These corrections are newer than that. */
const corrections = new Map<string, { before: ShotInfo; after: ShotInfo }>()
onSessionEnd('traces', () => corrections.clear())

const timeOf = ({ shotAt }: ShotInfo): number => (shotAt ? Date.parse(shotAt) : 0)

/** A place that was looked up in the viewer is missing on the screen below. */
const isStill = (known: ShotInfo, before: ShotInfo): boolean =>
  timeOf(known) === timeOf(before) && (!known.locationName || known.locationName === before.locationName)

/** `change` names only what was corrected. */
export function keepCorrection(fileId: string, before: ShotInfo, change: ShotInfo): void {
  const earlier = corrections.get(fileId)
  const isNext = earlier && isStill({ ...earlier.before, ...earlier.after }, before)
  corrections.set(fileId, isNext ? { ...earlier, after: { ...earlier.after, ...change } } : { before, after: change })
}

/** A screen that was loaded again since knows better. */
export function withCorrection<T extends ImageViewerMetadata>(known: T): T {
  const correction = known.fileId ? corrections.get(known.fileId) : undefined
  return correction && isStill(known, correction.before) ? { ...known, ...correction.after } : known
}
