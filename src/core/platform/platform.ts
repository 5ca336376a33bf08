/*
 * Tells where the app runs, from two separate sources: Capacitor knows whether it is a native app,
 * and the lower-cased user agent decides the rest.
 */
import { Capacitor } from '@capacitor/core'
import { nativePlugins, type WechatPlugin } from './nativePlugins'

/**
 * Without a navigator the text is empty, so no pattern matches and the name falls back to 'web'.
 */
const userAgent = (): string => (typeof navigator === 'undefined' ? '' : navigator.userAgent.toLowerCase())

export const isNativeApp = (): boolean => Capacitor.isNativePlatform()

export const isMobileUserAgent = (): boolean => /android|iphone|ipad|ipod|mobile/.test(userAgent())

export type PlatformName = 'android' | 'ios' | 'electron' | 'web'

/**
 * The order decides: an agent with both "android" and "electron" gives 'android'.
 */
export function getPlatformName(): PlatformName {
  const agent = userAgent()
  if (agent.includes('android')) return 'android'
  if (/iphone|ipad/.test(agent)) return 'ios'
  return agent.includes('electron') ? 'electron' : 'web'
}

export const isDesktopWeb = (): boolean => !isNativeApp() && !isMobileUserAgent()

export const isWechatBrowser = (): boolean => userAgent().includes('micromessenger')

/** Null in browsers, where the user signs in on a web page instead. */
export const getWechatPlugin = (): WechatPlugin | null => (isNativeApp() ? nativePlugins.wechat : null)
