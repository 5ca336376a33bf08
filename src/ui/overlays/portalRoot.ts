const roots = new Map<string, HTMLElement>()

/** The container for overlays called `name`, at the end of the page. Created when it is first needed. */
export function getPortalRoot(name = 'overlay'): HTMLElement {
  const known = roots.get(name)
  if (known?.isConnected) return known
  const root = document.createElement('div')
  root.dataset.portalRoot = name
  // An open dialog hides the rest of the page from screen readers. If a container has a child with this attribute,
  // Radix doesn't hide the whole container, but only its other children. So an overlay that is added to this container
  // later, above the dialog, isn't hidden.
  const mark = root.appendChild(document.createElement('template'))
  mark.dataset.radixAriaHiddenExclude = ''
  document.body.append(root)
  roots.set(name, root)
  return root
}
