import { ORB_MODES, type OrbOptions } from './orbScenes'

export type OrbState = 'connecting' | 'solving' | 'working' | 'listening' | 'weaving'

interface Preset {
  mode: keyof typeof ORB_MODES
  /** Factor for the speed of the animation. */
  speed: number
  counts: number
  sizes: number
}

export const ORB_PRESETS: Record<OrbState, Preset> = {
  connecting: { mode: 'web', speed: 3.315, counts: 1.35, sizes: 0.95 },
  solving: { mode: 'rubik', speed: 1.82, counts: 0.35, sizes: 1.05 },
  working: { mode: 'orbits', speed: 1.885, counts: 1, sizes: 1 },
  listening: { mode: 'wave', speed: 4.388, counts: 0.341, sizes: 1 },
  weaving: { mode: 'braid', speed: 1.625, counts: 0.5, sizes: 1 },
}

const COMMON = { rsPow: 0.6, rMin: 0.3 }
const DEFAULTS: Record<Preset['mode'], OrbOptions> = {
  web: { nodeN: 30, thr: 0.72, signals: 5, nodeR: 1.4, nodeRDepth: 1.8, lineW: 0.8 },
  rubik: {
    latRings: 15,
    lonDensity: 40,
    moveCount: 14,
    rBase: 0.6,
    rDepth: 1.7,
    rActive: 0.3,
    inkFar: 0.62,
    inkSpan: 0.54,
  },
  orbits: { orbitN: 12, ghostN: 40, ghostR: 0.9, ghostA: 0.5, particles: 3, partR: 1.2, partRDepth: 1.6 },
  wave: { rings: 15, lonDensity: 40, rBase: 0.6, rDepth: 1.7 },
  braid: { strandN: 52, turns: 3, ghostN: 150, rBase: 1.2, rDepth: 1.8 },
}

const GRID_COUNTS = new Set(['latRings', 'rings', 'lonDensity'])
const COUNTS = new Set(['orbitN', 'ghostN', 'nodeN', 'strandN', 'signals'])
const SIZES = new Set('rBase rDepth rActive rDot ghostR partR partRDepth nodeR nodeRDepth'.split(' '))

const mapOptions = (options: OrbOptions, change: (value: number, name: string) => number): OrbOptions =>
  Object.fromEntries(Object.entries(options).map(([name, value]) => [name, change(value, name)]))

/**
 * Multiplies the number of dots. A grid has several rings with several dots each, so both numbers are multiplied by the
 * square root of the factor.
 */
const scaleOrbCounts = (options: OrbOptions, factor: number): OrbOptions =>
  mapOptions(options, (value, name) => {
    if (GRID_COUNTS.has(name)) return Math.max(2, Math.round(value * Math.sqrt(factor)))
    return COUNTS.has(name) ? Math.max(1, Math.round(value * factor)) : value
  })

/**
 * Applies `density` and the preset's own factor in one step, so that the number of dots is rounded only once. Rounded
 * twice, a small number could be off by a quarter.
 */
export function orbOptions(state: OrbState, density: number): OrbOptions {
  const { mode, counts, sizes } = ORB_PRESETS[state]
  const options = scaleOrbCounts({ ...COMMON, ...DEFAULTS[mode] }, counts * Math.max(0.1, density))
  return mapOptions(options, (value, name) => (SIZES.has(name) ? value * sizes : value))
}
