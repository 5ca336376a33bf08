import { useEffect, useRef } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { cn } from '@/ui/cn'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'

const BARS = 32
const GAP_PX = 3
const REST = 0.08
const wave = (x: number): number => 0.5 * Math.sin(x) + 0.5

/** Target height of a bar. It is calculated from the time, not from the sound. */
const targetAt = (bar: number, seconds: number): number =>
  0.1 +
  (0.4 + 0.6 * wave(1.2 * seconds)) *
    (0.4 * wave(2.4 * seconds + 0.6 * bar) + 0.32 * wave(4.2 * seconds - 0.35 * bar + 1.3))

function draw(canvas: HTMLCanvasElement, levels: readonly number[]): void {
  const { clientWidth: width, clientHeight: height } = canvas
  const ratio = window.devicePixelRatio || 1
  canvas.width = width * ratio
  canvas.height = height * ratio
  const paint = canvas.getContext('2d')
  if (!paint || !width) return
  paint.scale(ratio, ratio)
  const bar = (width - GAP_PX * (BARS - 1)) / BARS
  levels.forEach((level, at) => {
    const size = Math.max(6, level * height)
    const nearMiddle = 1 - Math.abs(at - BARS / 2) / (BARS / 2)
    paint.fillStyle = `rgb(255 255 255 / ${(0.22 + 0.5 * level + 0.18 * nearMiddle).toFixed(3)})`
    paint.beginPath()
    paint.roundRect(at * (bar + GAP_PX), (height - size) / 2, bar, size, bar / 2)
    paint.fill()
  })
}

/** A dark card whose bars move during playback. It takes the remaining space and is hidden if that is too small. */
export function AudioSpectrum({ isPlaying }: { isPlaying: boolean }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const levels = useRef<number[]>(Array.from({ length: BARS }, () => REST))
  const { visible } = usePageActivity()
  useEffect(() => {
    if (!visible) return
    const moves = isPlaying && !prefersReducedMotion()
    let frame = 0
    const step = (now: number) => {
      levels.current = levels.current.map((level, bar) => {
        const target = moves ? targetAt(bar, now / 1000) : REST
        return level + (target - level) * (moves ? 0.22 : 0.1)
      })
      if (canvas.current) draw(canvas.current, levels.current)
      const isSettled = levels.current.every((level) => Math.abs(level - REST) < 0.001)
      if (moves || (!isSettled && !prefersReducedMotion())) frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [visible, isPlaying])
  return (
    <div aria-hidden className="[container-type:size] max-h-76 min-h-0 flex-1 tablet:max-h-96">
      <section
        data-palette-preview="purple"
        data-surface="content"
        className="flex size-full flex-col rounded-panel p-4 text-xs text-muted-foreground [@container(height<8rem)]:hidden"
      >
        <p className="flex justify-between">
          <span className="flex items-center gap-2">
            <span className={cn('size-1.5 rounded-full bg-primary', isPlaying && 'animate-breathe')} />
            Now Playing
          </span>
          Audio · Spectrum
        </p>
        <canvas ref={canvas} className="mt-4 min-h-0 w-full flex-1 basis-0 px-1" />
      </section>
    </div>
  )
}
