import { attempt, readStored } from './readStored'

/** Compact lists would jump if they were set only after the first paint. `listDensity.ts` writes the value. */
attempt(() => {
  if (readStored('velmorine:pc-density').density === 'compact') document.documentElement.dataset.density = 'compact'
})
