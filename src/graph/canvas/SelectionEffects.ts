/*
 * Compares the selected star with that of the previous frame and, when another star is selected,
 * throws out a ring of particles and notes the time. `draw` should run once per frame: it moves
 * the particles by a fixed step, so their pace follows the number of calls, while the pulses are
 * placed by the elapsed `time`. Particles of an earlier selection stay in the list and fade out on
 * their own.
 */
import type { GraphPicture } from './GraphPicture'
import { disc, FALLBACK_STAR_COLOR, TURN } from './starPaints'

interface Particle {
  x: number
  y: number
  vx: number
  vy: number
  life: number
  color: string
  size: number
}

const PARTICLES = 20
const MAX_LIFE = 1.4
const PULSE_SECONDS = 1.5
/** In px per second. */
const PULSE_SPEED = 300

/** The effects of selecting a star: particles around it, and pulses that run to its related stars. */
export class SelectionEffects {
  private particles: Particle[] = []
  /**
   * With -Infinity the elapsed time is infinite, so no pulse runs before the first selection.
   */
  private selectedAt = -Infinity
  private selectedId: string | null = null

  draw(picture: GraphPicture): void {
    const { brush, time, selectedId = null } = picture
    if (selectedId !== this.selectedId) {
      this.selectedId = selectedId
      if (selectedId) this.begin(selectedId, picture)
    }
    for (const particle of this.particles) {
      const { vx, vy, size, color } = particle
      particle.x += vx
      particle.y += vy
      particle.life -= 0.016
      if (particle.life <= 0) continue
      const share = particle.life / MAX_LIFE
      brush.fillStyle = color
      brush.globalAlpha = 0.9 * share
      disc(brush, particle.x, particle.y, size * share)
      // The tail is a disc of half the size, two steps back, with 0.4 times the alpha of the
      // particle.
      brush.globalAlpha *= 0.4
      disc(brush, particle.x - 2 * vx, particle.y - 2 * vy, (size * share) / 2)
    }
    this.particles = this.particles.filter(({ life }) => life > 0)
    if (selectedId && time - this.selectedAt < PULSE_SECONDS) this.drawPulses(selectedId, picture)
    brush.globalAlpha = 1
  }

  private begin(id: string, { byId, time, colors }: GraphPicture): void {
    this.selectedAt = time
    const star = byId.get(id)
    if (!star) return
    for (let k = 0; k < PARTICLES; k++) {
      const speed = 1.5 + 3.5 * Math.random()
      const angle = (TURN * k) / PARTICLES
      this.particles.push({
        x: star.x,
        y: star.y,
        vx: speed * Math.cos(angle),
        vy: speed * Math.sin(angle),
        life: 0.6 + 0.8 * Math.random(),
        color: colors[star.type] ?? FALLBACK_STAR_COLOR,
        size: 1 + 2.5 * Math.random(),
      })
    }
  }

  private drawPulses(id: string, { brush, byId, edges, time, colors }: GraphPicture): void {
    const star = byId.get(id)
    if (!star) return
    brush.fillStyle = colors[star.type] ?? FALLBACK_STAR_COLOR
    for (const { source, target } of edges) {
      if (source !== id && target !== id) continue
      const other = byId.get(source === id ? target : source)
      if (!other) continue
      const [dx, dy] = [other.x - star.x, other.y - star.y]
      // After 0.25 s a pulse has run 75 px: on an edge of 150 px the share is 0.5, the alpha 0.3
      // and the radius 7. On edges longer than 450 px it ends on the way, after 1.5 s. `|| 1`
      // prevents 0 / 0 when both stars are in the same place.
      const share = Math.min(1, (PULSE_SPEED * (time - this.selectedAt)) / (Math.hypot(dx, dy) || 1))
      if (share <= 0) continue
      brush.globalAlpha = 0.6 * (1 - share)
      disc(brush, star.x + dx * share, star.y + dy * share, 4 + 6 * (1 - share))
    }
  }
}
