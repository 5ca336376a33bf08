/** How far down an element stands in what a scrolled container holds. */
export const contentOffset = (container: HTMLElement, element: Element): number =>
  element.getBoundingClientRect().top - container.getBoundingClientRect().top + container.scrollTop
