import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useAppForeground } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { isBiometricSupported } from '../biometric/biometricPlugin'
import type { VaultStatus } from '../session/VaultStatus'
import { unlockByFingerprint } from './unlockByFingerprint'
import { useStillWanted } from './useStillWanted'

const TIMEOUT_MS = 30_000
const BEFORE_PROMPT_MS = 150

const NO_ANSWER = '指纹验证没有响应，请用密码解锁（下次进入隐私空间会自动重试指纹）'

interface FingerprintPrompt {
  /** This phone's fingerprint can unlock the space. */
  isOffered: boolean
  /** The PIN, pattern or password is requested instead of the fingerprint. */
  showsPassword: boolean
  showPassword: () => void
  isBusy: boolean
  ask: () => Promise<void>
}

/**
 * Opens the phone's fingerprint dialog automatically. If the user cancels it or the phone doesn't answer in time, the
 * user can enter the PIN, pattern or password instead.
 */
export function useFingerprintPrompt(status: VaultStatus, onMessage: (text?: string) => void): FingerprintPrompt {
  const isOffered =
    status.biometricAvailable === 'android' &&
    !!status.biometricEnabled &&
    !!status.hasBiometricKey &&
    isBiometricSupported()
  const [prefersPassword, setPrefersPassword] = useState(false)
  const [isBusy, setIsBusy] = useState(false)
  const running = useRef<{ watchdog: ReturnType<typeof setTimeout> }>(undefined)
  const wasAskedByItself = useRef(false)
  const isInFront = useAppForeground()
  const showsPassword = prefersPassword || !isOffered

  const abandon = () => {
    clearTimeout(running.current?.watchdog)
    running.current = undefined
    setIsBusy(false)
  }
  const begin = useStillWanted(() => {
    if (!running.current) return
    abandon()
    wasAskedByItself.current = false
    appLogger.info('[PrivacyVault] 指纹验证期间退到后台，已取消本次自动唤起')
  })
  const giveUp = () => {
    abandon()
    setPrefersPassword(true)
    onMessage(NO_ANSWER)
    appLogger.warn('[PrivacyVault] 指纹流程超时，回落到密码解锁', { timeoutMs: TIMEOUT_MS, foreground: isInFront })
  }
  const ask = async () => {
    if (running.current) return
    const attempt = { watchdog: setTimeout(giveUp, TIMEOUT_MS) }
    running.current = attempt
    setIsBusy(true)
    onMessage()
    const fallBack = await unlockByFingerprint(status, begin())
    // The user has switched to the password meanwhile, so a message about this attempt would be confusing.
    if (running.current !== attempt) return
    abandon()
    if (!fallBack) return
    setPrefersPassword(true)
    onMessage(fallBack.message)
    if (fallBack.isUnexpected) toast.error(fallBack.message)
  }

  const askByItself = useEffectEvent(() => {
    wasAskedByItself.current = true
    void ask()
  })
  useEffect(() => {
    if (showsPassword || !isInFront || wasAskedByItself.current) return
    const timer = setTimeout(askByItself, BEFORE_PROMPT_MS)
    return () => clearTimeout(timer)
  }, [showsPassword, isInFront])
  useEffect(
    () => () => {
      clearTimeout(running.current?.watchdog)
      running.current = undefined
    },
    [],
  )

  return { isOffered, showsPassword, showPassword: () => setPrefersPassword(true), isBusy, ask }
}
