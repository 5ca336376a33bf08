import type { ReactNode } from 'react'

/** Marks a box whose content goes on below its edge; the box fades there. */
function watchOverflow(box: HTMLDivElement): () => void {
  const measure = () => box.toggleAttribute('data-overflows', box.scrollHeight > box.clientHeight + 1)
  const observer = new ResizeObserver(measure)
  observer.observe(box)
  // Pictures and fonts change the height of the content alone.
  if (box.firstElementChild) observer.observe(box.firstElementChild)
  return () => observer.disconnect()
}

/** The beginning of a text, as high as a card allows. */
export const FadingPreview = ({ children }: { children: ReactNode }) => (
  <div
    ref={watchOverflow}
    className="max-h-48 overflow-hidden data-overflows:[mask-image:linear-gradient(#000_calc(100%-40px),rgb(0_0_0/.8)_calc(100%-28px),rgb(0_0_0/.35)_calc(100%-12px),transparent)]"
  >
    {children}
  </div>
)
