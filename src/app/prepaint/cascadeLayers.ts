/**
 * Old web views ignore all rules in a `@layer`. For them, this script replaces each stylesheet by a copy without
 * layers.
 */
function knowsLayers(): boolean {
  const probe = document.createElement('style')
  probe.textContent = '@layer t { .__ult_layer_probe__ { color: red } }'
  try {
    ;(document.head ?? document.documentElement).append(probe)
    return probe.sheet!.cssRules.length > 0
  } catch {
    return false
  } finally {
    probe.remove()
  }
}

function switchToUnlayeredStyles(): void {
  document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]').forEach((link) => {
    if (link.href.endsWith('.css') && !link.href.endsWith('.unlayered.css'))
      link.href = link.href.replace(/css$/, 'unlayered.css')
  })
}

if (!knowsLayers()) {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', switchToUnlayeredStyles)
  else switchToUnlayeredStyles()
}
