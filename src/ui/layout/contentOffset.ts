/** The distance in px from the top of the container's scrollable content to the element. */
export const contentOffset = (container: HTMLElement, element: Element): number =>
  element.getBoundingClientRect().top - container.getBoundingClientRect().top + container.scrollTop
