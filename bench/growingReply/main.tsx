import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { TokenizedReply } from '@/chat/cards/content/TokenizedReply'
import '@/ui/styles.css'
import { mixedText } from './mixedText'

/** What the benchmark calls in this page. */
export interface GrowingReplyWindow extends Window {
  /** Appends text step by step to a reply of `length` characters. Returns how many ms each step takes. */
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
    // Reading the height makes the browser calculate the layout, so that the measurement includes it.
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
