/*
 * Applies the stored text size to the root element, at load and whenever another tab changes it.
 */
import { attempt, readStored } from './readStored'

const KEY = 'velmorine:font-scale'
const FACTORS = { small: '0.875', standard: '1', large: '1.125', xlarge: '1.25' }

const apply = () =>
  attempt(() => {
    const { fontScale } = readStored(KEY) as { fontScale?: keyof typeof FACTORS }
    // Without a known size, the attribute and the variable stay as they are.
    if (!fontScale || !Object.keys(FACTORS).includes(fontScale)) return
    document.documentElement.dataset.fontScale = fontScale
    document.documentElement.style.setProperty('--font-scale', FACTORS[fontScale])
  })

apply()
// The user has changed the text size in another tab.
window.addEventListener('storage', ({ key }) => key === KEY && apply())
