import { KeyboardSensor } from '@dnd-kit/core'

const ITS_KEYS = /^(Arrow|Space$|Enter$|Escape$)/

/**
 * Moves what the space bar has picked up, from the first arrow key on. The library's sensor begins to listen in a
 * timer, and a browser hands over a waiting key before it: the keys that come so early are given to it afterwards.
 */
export class PromptKeyboardSensor extends KeyboardSensor {
  constructor(props: ConstructorParameters<typeof KeyboardSensor>[0]) {
    super(props)
    const early: KeyboardEvent[] = []
    const keep = (event: KeyboardEvent) => {
      if (!ITS_KEYS.test(event.code)) return
      event.preventDefault()
      event.stopPropagation()
      early.push(event)
    }
    document.addEventListener('keydown', keep, true)
    // After the timer of the sensor itself, which was set first.
    setTimeout(() => {
      document.removeEventListener('keydown', keep, true)
      for (const event of early) event.target?.dispatchEvent(new KeyboardEvent('keydown', event))
    })
  }
}
