import { API_BASE_URL } from './apiHost'
import { isNativeApp } from './platform'

/**
 * The origin for links that are shared. The phone app's own origin doesn't exist on other devices, so the server's is
 * used there.
 */
export const getAppOrigin = (): string =>
  !isNativeApp() && window.location.protocol.startsWith('http')
    ? window.location.origin
    : import.meta.env.VITE_WEB_APP_URL || new URL(API_BASE_URL).origin
