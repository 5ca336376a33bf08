import { useEffect, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { drawSky, makeStars, measureSky, moveStars, nebulae, type SkyColors } from './starfield'

/** An animated sky with stars behind a page. It fills its positioned parent and pauses while the page is hidden. */
export function GraphStarfield() {
  const canvas = useRef<HTMLCanvasElement>(null)
  const { visible } = usePageActivity()
  const [isStill] = useState(prefersReducedMotion)
  useEffect(() => (visible ? startStars(canvas.current!, isStill) : undefined), [visible, isStill])
  return <canvas ref={canvas} aria-hidden className="pointer-events-none absolute inset-0" />
}

/** Returns a function that stops the animation. */
function startStars(canvas: HTMLCanvasElement, isStill: boolean): () => void {
  const brush = canvas.getContext('2d')
  if (!brush) return () => undefined
  let colors = readColors(canvas)
  let sky = fitToParent(canvas)
  const stars = makeStars(sky)
  let last = performance.now()
  let frame = 0

  const draw = () => drawSky(brush, sky, stars, colors)
  /** Called when the theme or the size has changed. A new size clears the canvas, so it must be drawn again. */
  const redraw = () => {
    canvas.style.background = nebulae(sky, colors)
    draw()
  }
  const step = () => {
    const now = performance.now()
    moveStars(stars, sky, (now - last) / 1000)
    last = now
    draw()
    if (!isStill) frame = requestAnimationFrame(step)
  }
  const resize = () => {
    sky = fitToParent(canvas)
    redraw()
  }
  const themes = new MutationObserver(() => {
    colors = readColors(canvas)
    redraw()
  })
  // Observes the parent instead of the window, because the parent's width also changes when the sidebar appears.
  const sizes = new ResizeObserver(resize)
  sizes.observe(canvas.parentElement!)
  themes.observe(document.documentElement, { attributeFilter: ['data-theme'] })
  redraw()
  frame = requestAnimationFrame(step)
  return () => {
    cancelAnimationFrame(frame)
    sizes.disconnect()
    themes.disconnect()
  }
}

function fitToParent(canvas: HTMLCanvasElement) {
  const { clientWidth, clientHeight } = canvas.parentElement!
  canvas.width = clientWidth
  canvas.height = clientHeight
  return measureSky(clientWidth, clientHeight)
}

/** Reads the colours from the canvas, because an element around it may have another theme than the root. */
function readColors(canvas: HTMLCanvasElement): SkyColors {
  const style = getComputedStyle(canvas)
  return {
    foreground: style.getPropertyValue('--foreground').trim() || 'rgba(248, 250, 252, 1)',
    primary: style.getPropertyValue('--primary').trim() || 'rgb(139, 92, 246)',
    isLight: style.colorScheme === 'light',
  }
}
