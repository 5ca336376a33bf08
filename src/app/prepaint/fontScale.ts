import { attempt, readStored } from './readStored'

const FACTORS = { small: '0.875', standard: '1', large: '1.125', xlarge: '1.25' }

attempt(() => {
  const { fontScale } = readStored('velmorine:font-scale') as { fontScale?: keyof typeof FACTORS }
  if (!fontScale || !Object.keys(FACTORS).includes(fontScale)) return
  document.documentElement.dataset.fontScale = fontScale
  document.documentElement.style.setProperty('--font-scale', FACTORS[fontScale])
})
