import { KeyboardSensor } from '@dnd-kit/core'

const SENSOR_KEYS = /^(Arrow|Space$|Enter$|Escape$)/

/**
 * A keyboard sensor that misses no key after an item was picked up. The sensor of dnd-kit starts to listen in a
 * timeout, and browsers can deliver the next key press before that. This class keeps such early keys and dispatches
 * them again afterwards.
 */
export class PromptKeyboardSensor extends KeyboardSensor {
  constructor(props: ConstructorParameters<typeof KeyboardSensor>[0]) {
    super(props)
    const early: KeyboardEvent[] = []
    const keep = (event: KeyboardEvent) => {
      if (!SENSOR_KEYS.test(event.code)) return
      event.preventDefault()
      event.stopPropagation()
      early.push(event)
    }
    document.addEventListener('keydown', keep, true)
    // Runs after the timeout of the sensor itself, which was set first.
    setTimeout(() => {
      document.removeEventListener('keydown', keep, true)
      for (const event of early) event.target?.dispatchEvent(new KeyboardEvent('keydown', event))
    })
  }
}
