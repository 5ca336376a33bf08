import type { ReactNode } from 'react'

/**
 * Sets `data-overflows` on the box while its content is higher than the box. The styles below then fade out the lower
 * edge of the box.
 */
function watchOverflow(box: HTMLDivElement): () => void {
  const measure = () => box.toggleAttribute('data-overflows', box.scrollHeight > box.clientHeight + 1)
  const observer = new ResizeObserver(measure)
  observer.observe(box)
  // Observes the content too: when images or fonts load later, its height may change while that of the box doesn't.
  if (box.firstElementChild) observer.observe(box.firstElementChild)
  return () => observer.disconnect()
}

/** Shows the beginning of a text, cut off at the maximum height of a card. */
export const FadingPreview = ({ children }: { children: ReactNode }) => (
  <div
    ref={watchOverflow}
    className="max-h-48 overflow-hidden data-overflows:[mask-image:linear-gradient(#000_calc(100%-40px),rgb(0_0_0/.8)_calc(100%-28px),rgb(0_0_0/.35)_calc(100%-12px),transparent)]"
  >
    {children}
  </div>
)
