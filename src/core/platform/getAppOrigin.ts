import { API_BASE_URL } from './apiHost'
import { isNativeApp } from './platform'

/** Where others open the app. The phone app's own address leads nowhere on another device; its server's does. */
export const getAppOrigin = (): string =>
  !isNativeApp() && window.location.protocol.startsWith('http')
    ? window.location.origin
    : import.meta.env.VITE_WEB_APP_URL || new URL(API_BASE_URL).origin
