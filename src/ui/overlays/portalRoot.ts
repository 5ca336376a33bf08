const roots = new Map<string, HTMLElement>()

/** The container for overlays called `name`, at the end of the page. Created when it is first needed. */
export function getPortalRoot(name = 'overlay'): HTMLElement {
  const known = roots.get(name)
  if (known?.isConnected) return known
  const root = document.createElement('div')
  root.dataset.portalRoot = name
  // An open dialog hides all other parts of the page from screen readers. This container must not be hidden as a whole,
  // because the next overlay may open in it, above the dialog. With this excluded element in it, Radix hides only the
  // other children that the container has at that moment.
  const mark = root.appendChild(document.createElement('template'))
  mark.dataset.radixAriaHiddenExclude = ''
  document.body.append(root)
  roots.set(name, root)
  return root
}
