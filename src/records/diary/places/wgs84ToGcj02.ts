import type { Position } from './placeTexts'

const { abs, cos, PI, sin, sqrt } = Math

/**
 * The ellipsoid that approximates the shape of the earth: its semi-major axis in metres, and its squared eccentricity.
 */
const AXIS = 6_378_245
const ECCENTRICITY = 0.006693421622965943

const isShifted = ({ latitude, longitude }: Position): boolean =>
  longitude > 73.66 && longitude < 135.05 && latitude > 3.86 && latitude < 53.55

/**
 * Maps of mainland China use their own coordinate system, in which positions are shifted by a few hundred metres.
 * Positions are stored as devices report them, and converted only when they are shown on such a map.
 */
export function wgs84ToGcj02(position: Position): Position {
  const { latitude, longitude } = position
  if (!isShifted(position)) return { latitude, longitude }
  const x = longitude - 105
  const y = latitude - 35
  const common = ((20 * sin(6 * PI * x) + 20 * sin(2 * PI * x)) * 2) / 3
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    common +
    ((20 * sin(PI * y) + 40 * sin((PI * y) / 3)) * 2) / 3 +
    ((160 * sin((PI * y) / 12) + 320 * sin((PI * y) / 30)) * 2) / 3
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    common +
    ((20 * sin(PI * x) + 40 * sin((PI * x) / 3)) * 2) / 3 +
    ((150 * sin((PI * x) / 12) + 300 * sin((PI * x) / 30)) * 2) / 3
  const radians = (latitude * PI) / 180
  const curve = 1 - ECCENTRICITY * sin(radians) ** 2
  return {
    latitude: latitude + (north * 180) / (((AXIS * (1 - ECCENTRICITY)) / (curve * sqrt(curve))) * PI),
    longitude: longitude + (east * 180) / ((AXIS / sqrt(curve)) * cos(radians) * PI),
  }
}
