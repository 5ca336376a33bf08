/** Reserves the space of the desktop shell before it is rendered, so that the page doesn't jump sideways. */
import { isFullScreenRoute } from '@/core/pages/fullScreenRoutes'
import { attempt } from './readStored'

const isStored = (key: string, test: (value: string | null) => boolean, otherwise: boolean): boolean => {
  let result = otherwise
  attempt(() => (result = test(localStorage.getItem(key))))
  return result
}

if (
  import.meta.env.VITE_PC_SHELL !== '0' &&
  /^(desktop|wide)$/.test(document.documentElement.dataset.layout ?? '') &&
  !isStored('velmorine:pc-shell', (value) => value === '0', false) &&
  isStored('token', Boolean, true) &&
  !isFullScreenRoute(location.pathname)
)
  document.querySelector('.app-root')?.setAttribute('data-shell', 'on')
