import { attempt, readStored } from './readStored'

/** Sets compact lists before the first paint. Otherwise their rows would jump. `listDensity.ts` stores the value. */
attempt(() => {
  if (readStored('velmorine:pc-density').density === 'compact') document.documentElement.dataset.density = 'compact'
})
