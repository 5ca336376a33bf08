export const ZOOM_MAX_SCALE = 4
const STEP = 0.5
const TOLERANCE = 0.000001

/** Limits a scale to the allowed range, and rounds it to two decimals. */
export const clampZoomScale = (value: number, max = ZOOM_MAX_SCALE, min = 1): number =>
  Number.isNaN(value) ? min : Math.round(Math.min(max, Math.max(min, value)) * 100) / 100

/** The next multiple of 0.5, up or down. */
export function stepZoomScale(scale: number, direction: number): number {
  const next =
    direction > 0
      ? Math.floor(scale / STEP + TOLERANCE) * STEP + STEP
      : Math.ceil(scale / STEP - TOLERANCE) * STEP - STEP
  return clampZoomScale(next)
}
