const MAY_MOVE_THE_PAGE = ['scroll', 'click', 'keyup'] as const
const MOVED_MS = 100
/** A page usually shows the data from the server this long after it was opened. */
const LOADED_MS = 1_500

/**
 * Calls `look` at once, and again whenever the content of the page may have moved: after scrolling, a click or a key
 * press, when the data has probably loaded, and when the element `sized` changes its size.
 */
export function watchPageLayout(look: () => void, sized?: Element): () => void {
  let moved = setTimeout(look)
  const loaded = setTimeout(look, LOADED_MS)
  const lookAfterwards = () => {
    clearTimeout(moved)
    moved = setTimeout(look, MOVED_MS)
  }
  const sizes = sized && new ResizeObserver(lookAfterwards)
  if (sized) sizes?.observe(sized)
  const options = { capture: true, passive: true }
  for (const type of MAY_MOVE_THE_PAGE) window.addEventListener(type, lookAfterwards, options)
  return () => {
    clearTimeout(moved)
    clearTimeout(loaded)
    sizes?.disconnect()
    for (const type of MAY_MOVE_THE_PAGE) window.removeEventListener(type, lookAfterwards, options)
  }
}
