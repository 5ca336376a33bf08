import { API_BASE_URL } from './apiHost'
import { isNativeApp } from './platform'

/**
 * The origin for links that the user shares. The phone app uses the server's origin, because its own doesn't exist on
 * other devices.
 */
export const getAppOrigin = (): string =>
  !isNativeApp() && window.location.protocol.startsWith('http')
    ? window.location.origin
    : import.meta.env.VITE_WEB_APP_URL || new URL(API_BASE_URL).origin
