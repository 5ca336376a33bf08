import { useEffect, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { ORB_PRESETS, orbOptions, type OrbState } from './orbPresets'
import { finishScene, ORB_MODES } from './orbScenes'

interface OrbCanvasProps {
  state: OrbState
  /** Whether the orb is visible. Otherwise it isn't drawn. */
  active: boolean
  /** Factor for the number of dots. */
  density: number
  /** The colour as "#a78bfa", "#abc" or "rgb(…)". */
  ink: string
}

/** The moment of the animation that is shown if the user prefers reduced motion. All patterns look good in it. */
const STILL_TIME = 0.6

/** A ball of dots. Its pattern shows what the assistant is doing. It fills its square container. */
export function OrbCanvas({ state, active, density, ink }: OrbCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [side, setSide] = useState(0)
  const { visible } = usePageActivity()
  const [isStill] = useState(prefersReducedMotion)
  useEffect(() => {
    const box = canvas.current!
    const measure = () => {
      const width = Math.round(box.offsetWidth)
      setSide((last) => (Math.abs(width - last) > 1 ? width : last))
    }
    const observer = new ResizeObserver(measure)
    observer.observe(box)
    return () => observer.disconnect()
  }, [])
  useEffect(() => {
    if (!active || !side) return undefined
    const paint = createPainter(canvas.current!, { state, side, density, ink })
    if (isStill || !visible) {
      paint(STILL_TIME)
      return undefined
    }
    const { speed } = ORB_PRESETS[state]
    let frame = requestAnimationFrame(function step() {
      paint((performance.now() / 1000) * speed)
      frame = requestAnimationFrame(step)
    })
    return () => cancelAnimationFrame(frame)
  }, [active, side, visible, isStill, state, density, ink])
  return <canvas ref={canvas} data-orb-state={state} aria-hidden className="absolute inset-0 size-full" />
}

interface Painting extends Pick<OrbCanvasProps, 'state' | 'density' | 'ink'> {
  side: number
}

function createPainter(canvas: HTMLCanvasElement, { state, side, density, ink }: Painting): (time: number) => void {
  const brush = canvas.getContext('2d')
  if (!brush) return () => undefined
  const ratio = Math.min(2, window.devicePixelRatio || 1)
  canvas.width = canvas.height = Math.round(side * ratio)
  brush.setTransform(ratio, 0, 0, ratio, 0, 0)
  const draw = ORB_MODES[ORB_PRESETS[state].mode]
  const options = orbOptions(state, density)
  const channels = readInk(ink)
  const colour = (darkness: number, alpha = 1) => {
    const share = 1 - Math.min(1, Math.max(0, darkness))
    return `rgba(${channels.map((channel) => Math.round(channel * share)).join(',')},${alpha})`
  }
  return (time) => {
    const { dots, lines } = finishScene(draw(side, time, options), options.rMin!)
    brush.clearRect(0, 0, side, side)
    for (const { x1, y1, x2, y2, darkness, alpha, width } of lines) {
      brush.strokeStyle = colour(darkness, alpha)
      brush.lineWidth = width
      brush.beginPath()
      brush.moveTo(x1, y1)
      brush.lineTo(x2, y2)
      brush.stroke()
    }
    for (const { x, y, r, darkness, alpha } of dots) {
      brush.fillStyle = colour(darkness, alpha)
      brush.beginPath()
      brush.arc(x, y, r, 0, 2 * Math.PI)
      brush.fill()
    }
  }
}

/** Red, green and blue of the colour; white if it can't be read. */
function readInk(ink: string): number[] {
  const [, hex] = /^#([\da-f]{6}|[\da-f]{3})$/i.exec(ink.trim()) ?? []
  if (hex) {
    const long = hex.length === 3 ? hex.replace(/./g, '$&$&') : hex
    return [0, 2, 4].map((at) => Number.parseInt(long.slice(at, at + 2), 16))
  }
  const [, list = ''] = /^rgba?\((.*)\)$/.exec(ink.trim()) ?? []
  const numbers =
    list
      .match(/[\d.]+/g)
      ?.slice(0, 3)
      .map(Number) ?? []
  return numbers.length === 3 ? numbers : [255, 255, 255]
}
