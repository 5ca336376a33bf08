import { appLogger } from '../log/appLogger'
import { isNativeApp } from '../platform/platform'

const OPENABLE = new Set(['http:', 'https:', 'mailto:', 'tel:'])

/** Opens a URL outside the app. It can come from a message, so it must not run scripts or read files. */
export function openExternalUrl(url: string): void {
  const protocol = protocolOf(url)
  if (!OPENABLE.has(protocol)) {
    appLogger.warn('[Link] 不支持在外部打开的地址', { protocol })
    return
  }
  if (isNativeApp()) window.open(url, '_system')
  else window.open(url, '_blank', 'noopener')
}

function protocolOf(url: string): string {
  try {
    return new URL(url, window.location.href).protocol
  } catch {
    return ''
  }
}
