import { Capacitor } from '@capacitor/core'
import { useEffect, useState } from 'react'
import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

const FALLBACK_VERSION = '0.0.0'

let known: string | undefined
let reading: Promise<string> | undefined

/** The version in the app's `version.json`. If the request fails, the next call tries again. */
export async function getAppVersion(): Promise<string> {
  if (known) return known
  reading ??= readVersion().finally(() => {
    reading = undefined
  })
  return reading
}

/** The app's version, or an empty text until it is known. */
export function useAppVersion(): string {
  const [version, setVersion] = useState(known ?? '')
  useEffect(() => {
    let isShown = true
    void getAppVersion().then((answer) => isShown && setVersion(answer))
    return () => {
      isShown = false
    }
  }, [])
  return version
}

async function readVersion(): Promise<string> {
  appLogger.info('[AppVersion] Getting app version', {
    isNative: Capacitor.isNativePlatform(),
    platform: Capacitor.getPlatform(),
  })
  try {
    const answer = await fetch(`${import.meta.env.BASE_URL.replace(/\/$/, '')}/version.json`, { cache: 'no-store' })
    const version = answer.ok ? ((await answer.json()) as { version?: string | number } | null)?.version : undefined
    if (version) return (known = String(version))
    appLogger.warn('[AppVersion] version.json 内容异常，回退兜底版本', { status: answer.status })
  } catch (failure) {
    appLogger.warn('[AppVersion] version.json 请求失败，回退兜底版本', { error: failureText(failure) })
  }
  return FALLBACK_VERSION
}
