const roots = new Map<string, HTMLElement>()

/** The container for overlays called `name`, at the end of the page. Created when it is first needed. */
export function getPortalRoot(name = 'overlay'): HTMLElement {
  const known = roots.get(name)
  if (known?.isConnected) return known
  const root = document.createElement('div')
  root.dataset.portalRoot = name
  // When a dialog opens, Radix hides the rest of the page from screen readers. This mark keeps the container itself
  // readable, because another overlay may be added to it later, above the dialog.
  const mark = root.appendChild(document.createElement('template'))
  mark.dataset.radixAriaHiddenExclude = ''
  document.body.append(root)
  roots.set(name, root)
  return root
}
