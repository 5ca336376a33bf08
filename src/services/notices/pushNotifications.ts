/** Push notifications: registers this phone at the server, and opens the page of a tapped notification. */
import { Capacitor } from '@capacitor/core'
import { isRefusal } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { mapChatRoute } from '@/core/navigation/chatLinks'
import { navigateInApp, toInAppPath } from '@/core/navigation/inAppPath'
import { nativePlugins, type PushClickPayload } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { PushDevicesApi } from '../PushDevicesApi'
import { mayShowNotifications, syncGoalReminders } from './goalReminders'

const LAST_CLICK_KEY = 'push-last-click-key'
const SAME_CLICK_MS = 5000

const routedClicks = new Set<string>()
let hasListeners = false
let registering: Promise<void> | undefined
/** The device id that the server has, or may have if only the response to the registration was lost. */
let reportedDeviceId: string | undefined
let hasServerAnswered = false

export async function initPushNotifications({ onResume = false } = {}): Promise<void> {
  if (!isNativeApp()) {
    appLogger.info('[Push] 非 Native 环境，跳过初始化')
    return
  }
  if (!hasListeners) await listen()
  await consumePendingPushClick()
  // Android users may have allowed notifications in the system settings before they return to the app. So try again
  // until the server has accepted the device.
  if (onResume && (!isAndroid() || hasServerAnswered)) return
  registering ??= register().finally(() => (registering = undefined))
  await registering
}

/**
 * Handles a tap on a notification that started the app or came while the app was suspended. The plug-in stores the tap
 * until the app reads it.
 */
export async function consumePendingPushClick(): Promise<void> {
  try {
    const { data } = await nativePlugins.uniPush.getLastNotification()
    if (data) routePushClick(data)
  } catch (failure) {
    warn('[Push] 检查待处理点击负载失败', failure)
  }
}

// `unregisterPushDevice` must not await anything before its request. Otherwise the user's token would already be
// deleted, and the server would refuse the request.
onSessionEnd('drafts', () => void unregisterPushDevice())

async function unregisterPushDevice(): Promise<void> {
  const deviceId = reportedDeviceId
  if (!deviceId) return
  reportedDeviceId = undefined
  hasServerAnswered = false
  try {
    await PushDevicesApi.unregisterDevice(deviceId)
    appLogger.info('[Push] 设备解绑成功', { deviceId })
  } catch (failure) {
    appLogger.error('[Push] 设备解绑失败', { deviceId, error: failureText(failure) })
  }
}

const isAndroid = (): boolean => Capacitor.getPlatform() === 'android'

const warn = (message: string, failure: unknown): void => appLogger.warn(message, { error: failureText(failure) })

async function listen(): Promise<void> {
  hasListeners = true
  const { uniPush } = nativePlugins
  await uniPush.addListener('notificationClick', (event) => {
    const payload = 'data' in event ? event.data : event
    if (payload && typeof payload === 'object') routePushClick(payload)
    // Reading the tap removes it from the plug-in, which would otherwise report it again at the next start.
    uniPush.getLastNotification().catch(() => undefined)
  })
  await uniPush.addListener('notification', () => {
    syncGoalReminders().catch((failure: unknown) =>
      appLogger.error('[Push] 收到推送后同步闹钟失败', { error: failureText(failure) }),
    )
  })
}

// Tapped notifications

/**
 * Opens the page of a tapped notification, but only once for each tap. The plug-in may report a tap several times: as
 * an event and as its last notification, even after a restart.
 */
function routePushClick(payload: PushClickPayload): void {
  const { notificationId, title = '', body = '', page, type } = payload
  const key = notificationId ?? `${title}|${body}`
  if (routedClicks.has(key)) {
    appLogger.info('[Push] 本次启动已消费该点击负载，跳过重复跳转', { key })
    return
  }
  if (wasJustRouted(key)) {
    appLogger.info('[Push] 窗口期内重复点击负载，跳过跳转')
    return
  }
  routedClicks.add(key)
  const mapped = mapChatRoute(page ?? '/')
  const path = toInAppPath(mapped)
  if (!path) appLogger.warn('[Push] 点击负载不是站内地址，回落助理页', { page: mapped })
  appLogger.info('[Push] 通知点击跳转', { page: path ?? '/', type })
  navigateInApp(path ?? '/')
}

function wasJustRouted(key: string): boolean {
  try {
    const last = JSON.parse(localStorage.getItem(LAST_CLICK_KEY) ?? 'null') as { key?: string; time?: unknown } | null
    if (last?.key === key && typeof last.time === 'number' && Date.now() - last.time < SAME_CLICK_MS) return true
    localStorage.setItem(LAST_CLICK_KEY, JSON.stringify({ key, time: Date.now() }))
  } catch (failure) {
    warn('[Push] 点击去重记录读写失败', failure)
  }
  return false
}

// Registration of this device

async function register(): Promise<void> {
  if (isAndroid() && !(await mayShowNotifications())) return
  const deviceId = (await registerWithPlugin()) ?? (await readKnownDeviceId())
  if (deviceId) await reportPushDevice(deviceId)
  else appLogger.warn('[Push] 未获取到 deviceId，本地通知继续兜底')
}

async function registerWithPlugin(): Promise<string | undefined> {
  try {
    const { success, deviceId } = await nativePlugins.uniPush.registerPush()
    if (success && deviceId) return deviceId
    appLogger.warn('[Push] 注册未返回 deviceId')
  } catch (failure) {
    warn('[Push] 注册推送失败，尝试读取已缓存 deviceId', failure)
  }
  return undefined
}

async function readKnownDeviceId(): Promise<string | undefined> {
  try {
    return (await nativePlugins.uniPush.getDeviceId()).deviceId || undefined
  } catch (failure) {
    warn('[Push] 读取缓存 deviceId 失败', failure)
    return undefined
  }
}

async function reportPushDevice(deviceId: string): Promise<void> {
  // Set before the request, so that a sign-out meanwhile unregisters the device.
  reportedDeviceId = deviceId
  try {
    const platform = getPlatformName() === 'ios' ? 'ios' : 'android'
    await PushDevicesApi.registerDevice({ token: deviceId, platform })
    hasServerAnswered = reportedDeviceId === deviceId
    appLogger.info('[Push] 设备上报成功', { deviceId })
  } catch (failure) {
    if (isRefusal(failure) && reportedDeviceId === deviceId) reportedDeviceId = undefined
    appLogger.error('[Push] 设备上报失败', { deviceId, error: failureText(failure) })
  }
}
