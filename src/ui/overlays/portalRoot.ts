const roots = new Map<string, HTMLElement>()

/** The container at the end of the page for overlays of one name. */
export function getPortalRoot(name = 'overlay'): HTMLElement {
  const known = roots.get(name)
  if (known?.isConnected) return known
  const root = document.createElement('div')
  root.dataset.portalRoot = name
  document.body.append(root)
  roots.set(name, root)
  return root
}
