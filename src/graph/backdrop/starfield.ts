/** Stars that move outwards from the middle of a canvas, in front of three blurred clouds. */

export interface SkyColors {
  foreground: string
  primary: string
  isLight: boolean
}

export interface Star {
  angle: number
  dist: number
  r: number
  opacity: number
  speed: number
  phase: number
  twinkleSpeed: number
  isPrimary: boolean
  depth: 0 | 1 | 2
}

const PIXELS_PER_STAR = 2600
const MAX_STARS = 260
const MAX_STEP_SECONDS = 0.05

const NEBULAE = [
  { nx: 0.28, ny: 0.32, nr: 0.62, alpha: 0.16 },
  { nx: 0.74, ny: 0.68, nr: 0.54, alpha: 0.12 },
  { nx: 0.55, ny: 0.18, nr: 0.4, alpha: 0.08 },
]
/** For far, medium and near stars. The size of a star also determines its speed and brightness. */
const SIZES = [0.5, 1, 1.6] as const
const GLOWS = [0.3, 0.42, 0.55] as const

const turn = 2 * Math.PI
const between = (low: number, high: number): number => low + (high - low) * Math.random()

export interface Sky {
  width: number
  height: number
  cx: number
  cy: number
  maxDist: number
  emitRadius: number
}

export function measureSky(width: number, height: number): Sky {
  const [cx, cy] = [width / 2, height / 2]
  return { width, height, cx, cy, maxDist: Math.hypot(cx, cy) + 20, emitRadius: 0.18 * Math.min(width, height) }
}

export function makeStars({ width, height, maxDist, emitRadius }: Sky): Star[] {
  const count = Math.min(MAX_STARS, Math.floor((width * height) / PIXELS_PER_STAR))
  return Array.from({ length: count }, () => {
    const chance = Math.random()
    const depth = chance < 0.55 ? 0 : chance < 0.88 ? 1 : 2
    const size = SIZES[depth]
    return {
      depth,
      angle: between(0, turn),
      dist: between(0, Math.max(maxDist, emitRadius)),
      r: between(0.35, 1.25) * size,
      opacity: between(0.1, 0.38) * size,
      speed: between(0.05, 0.23) * size,
      phase: between(0, turn),
      twinkleSpeed: between(0.6, 2.2),
      isPrimary: Math.random() < 0.3,
    }
  })
}

/**
 * Moves the stars as far as they travel in `seconds`, but at most in `MAX_STEP_SECONDS`. Otherwise they would jump after
 * a delayed frame.
 */
export function moveStars(stars: Star[], { maxDist, emitRadius }: Sky, seconds: number): void {
  const frames = Math.min(MAX_STEP_SECONDS, seconds) * 60
  for (const star of stars) {
    star.dist += star.speed * frames
    if (star.dist <= maxDist) continue
    star.dist = between(0, emitRadius)
    star.angle = between(0, turn)
  }
}

/**
 * The clouds never move, so they are a CSS background. Drawing them on the canvas in every frame would take most of the
 * frame's time.
 */
export function nebulae({ width, height }: Sky, { primary, isLight }: SkyColors): string {
  if (isLight) return 'none'
  const clouds = NEBULAE.map(({ nx, ny, nr, alpha }) => {
    const place = `circle ${Math.min(width, height) * nr}px at ${width * nx}px ${height * ny}px`
    const [full, faint, none] = [alpha, 0.35 * alpha, 0].map((each) => toRgba(primary, each))
    return `radial-gradient(${place}, ${full}, ${faint} 50%, ${none})`
  })
  return clouds.join(', ')
}

export function drawSky(canvas: CanvasRenderingContext2D, sky: Sky, stars: readonly Star[], colors: SkyColors): void {
  const { width, height } = sky
  canvas.clearRect(0, 0, width, height)
  const now = performance.now() / 1000
  for (const star of stars) drawStar(canvas, sky, star, colors[star.isPrimary ? 'primary' : 'foreground'], now)
  canvas.globalAlpha = 1
}

function drawStar(canvas: CanvasRenderingContext2D, sky: Sky, star: Star, color: string, now: number): void {
  const { angle, dist, r, depth } = star
  const [x, y] = [sky.cx + Math.cos(angle) * dist, sky.cy + Math.sin(angle) * dist]
  const fade = 1 - Math.min(1, dist / sky.maxDist)
  const twinkle = 0.72 + 0.28 * Math.sin(now * star.twinkleSpeed + star.phase)
  const alpha = star.opacity * (0.2 + fade * GLOWS[depth]) * twinkle
  canvas.fillStyle = color
  const disc = (radius: number, strength: number) => {
    canvas.globalAlpha = strength * alpha
    canvas.beginPath()
    canvas.arc(x, y, radius, 0, turn)
    canvas.fill()
  }
  disc(r, 1)
  if (r > 1.1) disc(3 * r, 0.15)
  if (depth < 2 || r <= 1.5) return

  canvas.strokeStyle = color
  canvas.lineWidth = 0.7
  const flare = (dx: number, dy: number, strength: number) => {
    canvas.globalAlpha = strength * alpha
    canvas.beginPath()
    canvas.moveTo(x - dx, y - dy)
    canvas.lineTo(x + dx, y + dy)
    canvas.stroke()
  }
  const long = 7 * r * twinkle
  const short = 0.45 * long
  flare(long, 0, 0.5)
  flare(0, long, 0.5)
  flare(short, short, 0.22)
  flare(short, -short, 0.22)
}

/** Converts a colour of the theme to rgba with the given alpha. */
function toRgba(color: string, alpha: number): string {
  const numbers = /^rgba?\(/.test(color)
    ? color.match(/[\d.]+/g)?.slice(0, 3)
    : /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i
        .exec(color)
        ?.slice(1)
        .map((pair) => Number.parseInt(pair, 16))
  return `rgba(${(numbers ?? [139, 92, 246]).join(', ')}, ${alpha})`
}
