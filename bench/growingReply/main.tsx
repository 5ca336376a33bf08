import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { TokenizedReply } from '@/chat/cards/content/TokenizedReply'
import '@/ui/styles.css'
import { mixedText } from './mixedText'

/** What this page offers to the benchmark. */
export interface GrowingReplyWindow extends Window {
  /** The time in ms that each step of a reply takes around this length. */
  stepsAt: (length: number) => Promise<number[]>
}

declare const window: GrowingReplyWindow

const LETTERS = 40
const STEPS = 100

const root = createRoot(document.getElementById('root')!)
const nextFrame = () => new Promise((shown) => requestAnimationFrame(() => setTimeout(shown)))

window.stepsAt = async (length) => {
  const text = mixedText(length + LETTERS * STEPS)
  const draw = (end: number) => {
    flushSync(() => root.render(<TokenizedReply content={text.slice(0, end)} isStreaming keepExpanded />))
    // Reading the height includes the layout in the measurement.
    return document.body.offsetHeight
  }
  draw(length)
  // Waits until the code in the text is highlighted.
  await new Promise((done) => setTimeout(done, 1_000))
  const steps: number[] = []
  for (let end = length; end < text.length; end += LETTERS) {
    const start = performance.now()
    draw(end)
    steps.push(performance.now() - start)
    await nextFrame()
  }
  return steps
}
