import { setTimeout as wait } from 'node:timers/promises'
import { report } from './figures'
import type { PlainPage } from './PlainPage'

interface ScrollingWindow extends Window {
  /** The element that scrolls the list. */
  scroller: Element
  steps: number[]
  isCounting: boolean
}
declare const window: ScrollingWindow

const SPEED = 5_000
const DISTANCE = 20_000

/**
 * Scrolls a long list quickly, as with a flick. Scrolls down once before it measures, so that the list's pages are
 * loaded and the thumbnails exist. `row` is the selector of its rows.
 */
export async function reportScrolling(page: PlainPage, name: string, row: string): Promise<void> {
  await page.run(async (rows) => {
    const next = () => new Promise((resolve) => setTimeout(resolve, 100))
    while (document.querySelectorAll(rows).length < 3) await next()
    let scroller = document.querySelector(rows)!
    while (!/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement!
    window.scroller = scroller
  }, row)
  await reachDepth(page)
  await page.slowDown()

  const slowFrames: number[] = []
  for (let round = 0; round < 3; round += 1) {
    await page.run(() => {
      window.scroller.scrollTop = 0
    })
    await wait(2_000)
    await page.run(countFrames)
    await page.scroll(DISTANCE, SPEED)
    const frames = await page.run(() => {
      window.isCounting = false
      return window.steps
    })
    slowFrames.push((100 * frames.filter((ms) => ms > 50).length) / frames.length)
  }
  report(`${name}: frames over 50 ms`, Math.min(...slowFrames), 3, 'in 100')
  report(`${name}: the pictures are shown after a flick`, await page.run(waitForPictures), 500)
}

/**
 * A page of coloured boxes, which shows how smoothly this machine can scroll at all. If its values are over the budget,
 * those of the app mean little.
 */
export const BOXES = `data:text/html,<body style="margin:0"><div style="height:100vh;overflow-y:auto">${'<p style="height:9em;background:teal"></p>'.repeat(300)}</div>`

/** Scrolls down step by step, because more of the list loads only when its end is near. */
async function reachDepth(page: PlainPage): Promise<void> {
  await page.run(async (depth) => {
    const { scroller } = window
    let waited = 0
    while (scroller.scrollTop < depth && waited < 50) {
      const before = scroller.scrollTop
      scroller.scrollBy(0, 1_500)
      await new Promise((resolve) => setTimeout(resolve, 100))
      waited = scroller.scrollTop > before ? 0 : waited + 1
    }
  }, DISTANCE + 2_000)
}

function countFrames(): void {
  Object.assign(window, { steps: [], isCounting: true })
  let last = performance.now()
  const next = () => {
    const now = performance.now()
    window.steps.push(now - last)
    last = now
    if (window.isCounting) requestAnimationFrame(next)
  }
  requestAnimationFrame(next)
}

async function waitForPictures(): Promise<number> {
  const start = performance.now()
  const view = window.scroller.getBoundingClientRect()
  const isMissing = (picture: HTMLImageElement) => {
    const { top, bottom } = picture.getBoundingClientRect()
    return bottom > view.top && top < view.bottom && !(picture.complete && picture.naturalWidth)
  }
  while ([...window.scroller.querySelectorAll('img')].some(isMissing))
    await new Promise((resolve) => setTimeout(resolve, 10))
  return performance.now() - start
}
