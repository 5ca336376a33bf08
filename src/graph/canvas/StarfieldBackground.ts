/*
 * Paints the background stars into a canvas of its own and copies that picture into each frame,
 * then draws the meteors directly on the frame. `init` has to come first, since `draw` does
 * nothing without a picture. `resize` replaces the picture but keeps the stars and meteors. Stars
 * drift only when the picture is repainted, whereas meteors advance by a fixed step at each call
 * of `draw`, so their speed depends on the frame rate.
 */
import { disc, glow, line, TURN } from './starPaints'

const STARFIELD_DEFAULTS = { farStarCount: 80, midStarCount: 30, maxMeteors: 3, meteorInterval: [3000, 8000] as const }

interface FieldStar {
  x: number
  y: number
  size: number
  baseOpacity: number
  phase: number
  frequency: number
  isNear: boolean
}

interface Meteor {
  x: number
  y: number
  vx: number
  vy: number
  opacity: number
  life: number
}

const METEOR_LIFE = 2000
/**
 * The background stars are only redrawn once a second. Redrawing them in every frame would take most of the frame's
 * time.
 */
const REPAINT_MS = 1000
const OUTSIDE = 10

const between = (low: number, high: number): number => low + (high - low) * Math.random()

/** The stars and meteors behind the graph. They stay in place when the user moves the map or zooms. */
export class StarfieldBackground {
  private stars: FieldStar[] = []
  private meteors: Meteor[] = []
  private lastMeteorAt = 0
  private meteorDelay = between(...STARFIELD_DEFAULTS.meteorInterval)
  private picture: HTMLCanvasElement | undefined
  private paintedAt = 0

  init(width: number, height: number): void {
    const { farStarCount, midStarCount } = STARFIELD_DEFAULTS
    this.meteors = []
    // The first 80 stars are far and the last 30 near, so the near ones are painted over the far
    // ones.
    this.stars = Array.from({ length: farStarCount + midStarCount }, (_, at) => {
      const isNear = at >= farStarCount
      return {
        x: between(0, width),
        y: between(0, height),
        size: isNear ? between(1, 2.5) : between(0.5, 1.5),
        baseOpacity: isNear ? between(0.5, 0.8) : between(0.3, 0.7),
        phase: between(0, TURN),
        frequency: between(0.5, 2.5),
        isNear,
      }
    })
    this.resize(width, height)
  }

  resize(width: number, height: number): void {
    this.picture = document.createElement('canvas')
    this.picture.width = width
    this.picture.height = height
    // 0 means that the new, still empty picture must be painted at the next `draw`, even with
    // `isStill`.
    this.paintedAt = 0
  }

  /** `now` is in milliseconds. With `isStill` there are no meteors. */
  draw(brush: CanvasRenderingContext2D, now: number, isStill: boolean): void {
    const { picture } = this
    if (!picture) return
    if (!this.paintedAt || (!isStill && now - this.paintedAt >= REPAINT_MS)) {
      this.paint(picture, now)
      this.paintedAt = now
    }
    brush.drawImage(picture, 0, 0)
    if (!isStill) this.drawMeteors(brush, picture, now)
  }

  private paint(picture: HTMLCanvasElement, now: number): void {
    const { width, height } = picture
    const brush = picture.getContext('2d')
    if (!brush) return
    const space = { x: width / 2, y: height / 2, from: 0, to: 0.7 * Math.max(width, height) }
    brush.fillStyle = glow(brush, space, [
      [0, '#0f172a'],
      [0.5, '#0a0f1e'],
      [1, '#020617'],
    ])
    // The opaque gradient covers the whole picture, so the previous stars needn't be cleared.
    brush.fillRect(0, 0, width, height)
    for (const star of this.stars) {
      const { baseOpacity, frequency, phase, size, isNear } = star
      // The sine adds up to 0.3 in both directions. A near star with a base of 0.8 would reach
      // 1.1, hence the limits.
      const opacity = Math.min(1, Math.max(0, baseOpacity + 0.3 * Math.sin(0.001 * now * frequency + phase)))
      const drift = isNear ? 0.1 : 0.05
      star.x = wrap(star.x + drift * Math.sin(0.0003 * now + phase), width)
      star.y = wrap(star.y + drift * Math.cos(0.0004 * now + phase), height)
      const alpha = (isNear ? 0.7 : 0.4) * opacity
      brush.fillStyle = `rgba(200, 220, 255, ${alpha})`
      disc(brush, star.x, star.y, size)
      // Only near stars get a halo, and only in the brighter part of their twinkling.
      if (!isNear || opacity <= 0.6) continue
      brush.fillStyle = glow(brush, { x: star.x, y: star.y, from: 0, to: 3 * size }, [
        [0, `rgba(180, 200, 255, ${0.4 * alpha})`],
        [1, 'rgba(180, 200, 255, 0)'],
      ])
      disc(brush, star.x, star.y, 3 * size)
    }
  }

  private drawMeteors(brush: CanvasRenderingContext2D, { width, height }: HTMLCanvasElement, now: number): void {
    const { maxMeteors, meteorInterval } = STARFIELD_DEFAULTS
    // `lastMeteorAt` starts at 0, so the first meteor appears once `now` itself exceeds the delay.
    // At most one is added per frame, and each one draws a new delay for the next.
    if (this.meteors.length < maxMeteors && now - this.lastMeteorAt > this.meteorDelay) {
      this.meteors.push(createMeteor(width, height))
      this.lastMeteorAt = now
      this.meteorDelay = between(...meteorInterval)
    }
    brush.lineWidth = 1
    for (const meteor of this.meteors) {
      const { vx, vy, opacity } = meteor
      meteor.x += vx
      meteor.y += vy
      // A life of 800 to 2000 lasts 50 to 125 calls. The line fades in proportion to what is left
      // of it.
      meteor.life -= 16
      if (meteor.life <= 0) continue
      brush.strokeStyle = `rgba(255, 255, 255, ${(opacity * meteor.life) / METEOR_LIFE})`
      line(brush, meteor.x, meteor.y, meteor.x - 3 * vx, meteor.y - 3 * vy)
    }
    this.meteors = this.meteors.filter(({ life, x, y }) => life > 0 && x >= -50 && y <= height + 50)
  }
}

/**
 * A star that leaves on one side returns on the other: with a length of 800, -10.1 becomes 810 and
 * 810.1 becomes -10. The margin of 10 is wider than the largest halo, 3 × 2.5 = 7.5, so the jump
 * happens out of view.
 */
function wrap(place: number, length: number): number {
  if (place < -OUTSIDE) return length + OUTSIDE
  return place > length + OUTSIDE ? -OUTSIDE : place
}

function createMeteor(width: number, height: number): Meteor {
  // About 45° give or take 14°, so both speeds are positive and meteors move to the right and
  // down.
  const angle = Math.PI / 4 + between(-0.25, 0.25)
  const speed = between(6, 14)
  return {
    x: between(0, 0.8 * width),
    y: between(0, 0.3 * height),
    vx: speed * Math.cos(angle),
    vy: speed * Math.sin(angle),
    opacity: between(0.4, 0.8),
    life: between(800, METEOR_LIFE),
  }
}
