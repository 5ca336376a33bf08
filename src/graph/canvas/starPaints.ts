/** Colours for a canvas. Transparency is added as two hex digits, so star colours must have the form #rrggbb. */
import { STAR_TYPE_COLORS } from '../stars/starColors'

export const FALLBACK_STAR_COLOR = '#6366f1'

export type StarTypeColors = Readonly<Record<string, string>>

/** Reads the colours from `element`, because a dark area in a light page has its own colours. */
export function resolveStarTypeColors(element: Element): StarTypeColors {
  const style = getComputedStyle(element)
  const colors = Object.entries(STAR_TYPE_COLORS).map(([type, variable]) => {
    const value = style.getPropertyValue(variable.slice(4, -1)).trim()
    return [type, value || FALLBACK_STAR_COLOR] as const
  })
  return Object.fromEntries(colors)
}

const channels = (color: string): number[] => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))

const shift = (color: string, by: number): string =>
  `rgb(${channels(color)
    .map((channel) => Math.min(255, Math.max(0, channel + by)))
    .join(',')})`

/** Makes a colour darker by `amount` percent of the full brightness. */
export const darkenColor = (color: string, amount: number): string => shift(color, -Math.round(2.55 * amount))
export const lightenColor = (color: string): string => shift(color, 153)

const alphaHex = (alpha: number): string =>
  Math.round(255 * Math.min(1, Math.max(0, alpha)))
    .toString(16)
    .padStart(2, '0')

export const withAlpha = (color: string, alpha: number): string => color + alphaHex(alpha)

type Brush = CanvasRenderingContext2D
type Stop = readonly [at: number, color: string]

export const TURN = 2 * Math.PI

export function disc(brush: Brush, x: number, y: number, radius: number): void {
  brush.beginPath()
  brush.arc(x, y, radius, 0, TURN)
  brush.fill()
}

export function ring(brush: Brush, x: number, y: number, radius: number): void {
  brush.beginPath()
  brush.arc(x, y, radius, 0, TURN)
  brush.stroke()
}

export function line(brush: Brush, x1: number, y1: number, x2: number, y2: number): void {
  brush.beginPath()
  brush.moveTo(x1, y1)
  brush.lineTo(x2, y2)
  brush.stroke()
}

interface Glow {
  x: number
  y: number
  from: number
  to: number
  /** Centre of the inner circle, if it differs from that of the outer one. */
  heart?: { x: number; y: number }
}

export function glow(brush: Brush, { x, y, from, to, heart = { x, y } }: Glow, stops: readonly Stop[]): CanvasGradient {
  const gradient = brush.createRadialGradient(heart.x, heart.y, from, x, y, to)
  for (const [at, color] of stops) gradient.addColorStop(at, color)
  return gradient
}
