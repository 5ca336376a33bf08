/*
 * Connects React with a `GraphScene`, which holds positions and gestures and outlives the renders.
 * Effects pass the size and the input to the scene, and a loop that runs only while the page is
 * visible lets it draw each frame. Pointer and wheel events are converted to canvas coordinates
 * and go straight to the scene, which reports taps through the callbacks in the input. So neither
 * a frame nor a drag needs a render by itself.
 */
import { useEffect, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { GraphScene, type GraphInput } from './GraphScene'
import { resolveStarTypeColors } from './starPaints'

interface GraphCanvasProps extends GraphInput {
  width: number
  height: number
}

/** The stars and their relations on a canvas. The user can drag stars, move the map and zoom. */
export function GraphCanvas({ width, height, ...input }: GraphCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [scene] = useState(() => new GraphScene())
  const { visible } = usePageActivity()

  // Only runs when the size has changed: setting `width` or `height` clears the canvas, even if the value is the same.
  useEffect(() => {
    Object.assign(canvas.current!, { width, height })
    scene.resize(width, height)
  }, [scene, width, height])
  // Has no dependency list because `input` is a new object in each render. It comes after the
  // resize, so that the scene already knows its size when it places new stars.
  useEffect(() => scene.show(input))
  const { nodes, edges, selectedNodeId, searchedNodeIds, filteredNodeIds, highlightPath } = input
  // A rerender with the same values keeps the background. A caller that builds a new set or array
  // in each render would get new background stars every time.
  useEffect(
    () => scene.scatter(),
    [scene, width, height, visible, nodes, edges, selectedNodeId, searchedNodeIds, filteredNodeIds, highlightPath],
  )
  useEffect(() => (visible ? animate(canvas.current!, scene) : undefined), [scene, visible])
  useEffect(() => listenToFingers(canvas.current!, scene), [scene])
  return <canvas ref={canvas} className="relative block w-full cursor-pointer touch-none" />
}

/** Returns a function that stops the animation. */
function animate(canvas: HTMLCanvasElement, scene: GraphScene): () => void {
  const brush = canvas.getContext('2d')
  if (!brush) return () => undefined
  const isStill = prefersReducedMotion()
  let colors = resolveStarTypeColors(canvas)
  const themes = new MutationObserver(() => {
    colors = resolveStarTypeColors(canvas)
  })
  themes.observe(document.documentElement, { attributeFilter: ['data-theme'] })
  let frame = 0
  const step = () => {
    // With reduced motion the loop runs too, because the stars still have to move to their places.
    scene.draw(brush, colors, performance.now(), isStill)
    frame = requestAnimationFrame(step)
  }
  frame = requestAnimationFrame(step)
  return () => {
    cancelAnimationFrame(frame)
    themes.disconnect()
  }
}

function listenToFingers(canvas: HTMLCanvasElement, scene: GraphScene): () => void {
  const fingers = new Map<number, { x: number; y: number }>()
  const spotOf = ({ clientX, clientY }: MouseEvent) => {
    const { left, top } = canvas.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }
  const down = (event: PointerEvent) => {
    // Ignores the other mouse buttons and a third finger. They aren't added to `fingers`, so `up`
    // skips them too.
    if (event.button > 0 || fingers.size === 2) return
    fingers.set(event.pointerId, spotOf(event))
    // Forgets the measured distance. Otherwise the next pinch would zoom by the difference to an
    // earlier pair of fingers.
    scene.endPinch()
    // A second finger ends the press for good: when one of the two is lifted, the other neither
    // pans nor taps.
    if (fingers.size === 1) scene.pointerDown(spotOf(event), performance.now())
    else scene.cancelPress()
  }
  const move = (event: PointerEvent) => {
    if (event.pointerType === 'mouse') scene.hover(spotOf(event))
    if (!fingers.has(event.pointerId)) return
    fingers.set(event.pointerId, spotOf(event))
    const [one, other] = [...fingers.values()]
    if (one && other) scene.pinch(one, other)
    else scene.pointerMove(spotOf(event))
  }
  const up = (event: PointerEvent) => {
    // After a touch, `pointerleave` follows `pointerup` or `pointercancel`. The finger is already
    // gone by then, so the second call does nothing.
    if (!fingers.delete(event.pointerId)) return
    scene.endPinch()
    scene.pointerUp(spotOf(event))
  }
  const cancel = (event: PointerEvent) => {
    fingers.delete(event.pointerId)
    scene.endPinch()
    scene.cancelPress()
  }
  const leave = (event: PointerEvent) => {
    scene.hover(undefined)
    up(event)
  }
  const wheel = (event: WheelEvent) => {
    event.preventDefault()
    scene.wheel(event.deltaY, spotOf(event))
  }
  const listeners = [
    ['pointerdown', down],
    ['pointermove', move],
    ['pointerup', up],
    ['pointercancel', cancel],
    ['pointerleave', leave],
  ] as const
  for (const [name, listener] of listeners) canvas.addEventListener(name, listener)
  // `preventDefault` has no effect in a passive listener, and the page would scroll while the user
  // zooms.
  canvas.addEventListener('wheel', wheel, { passive: false })
  return () => {
    for (const [name, listener] of listeners) canvas.removeEventListener(name, listener)
    canvas.removeEventListener('wheel', wheel)
  }
}
