/*
 * Puts the layout mode and the pointer type on the root element, where styles and later scripts
 * can read them.
 */
import { resolveLayoutMode } from '@/core/platform/layoutMode'
import { attempt } from './readStored'

type Bridge = { isNativePlatform?: () => boolean } | undefined

attempt(() => {
  let hasFinePointer = false
  // Has its own `attempt`, so that the layout is still set if this query fails.
  attempt(() => (hasFinePointer = matchMedia('(any-hover: hover) and (any-pointer: fine)').matches))
  const { dataset } = document.documentElement
  dataset.layout = resolveLayoutMode({
    width: window.innerWidth,
    isNativeApp: Boolean((Reflect.get(window, 'Capacitor') as Bridge)?.isNativePlatform?.()),
    isMobileWeb: /android|iphone|ipad|ipod|mobile/.test(navigator.userAgent.toLowerCase()),
    hasFinePointer,
  })
  dataset.pointer = hasFinePointer ? 'fine' : 'coarse'
})
