import { useEffect } from 'react'
import { isMobileUserAgent } from '@/core/platform/platform'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'

/** The components in this file set attributes of the document that stylesheets use in their selectors. */
export function PlatformAttribute() {
  useEffect(() => {
    document.documentElement.dataset.platform = isMobileUserAgent() ? 'mobile' : 'desktop'
  }, [])
  return null
}

export function LayoutAttributes() {
  const { mode, hasFinePointer, ready } = useLayoutMode()
  useEffect(() => {
    if (!ready) return
    document.documentElement.dataset.layout = mode
    document.documentElement.dataset.pointer = hasFinePointer ? 'fine' : 'coarse'
  }, [mode, hasFinePointer, ready])
  return null
}
