const roots = new Map<string, HTMLElement>()

/** The container at the end of the page for overlays of one name. */
export function getPortalRoot(name = 'overlay'): HTMLElement {
  const known = roots.get(name)
  if (known?.isConnected) return known
  const root = document.createElement('div')
  root.dataset.portalRoot = name
  // An open dialog hides from screen readers what stands beside it, so also a container into which the next thing opens
  // above it. Around this mark it hides only what the container holds by then.
  const mark = root.appendChild(document.createElement('template'))
  mark.dataset.radixAriaHiddenExclude = ''
  document.body.append(root)
  roots.set(name, root)
  return root
}
