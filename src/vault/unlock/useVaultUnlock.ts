import { useEffect, useRef, useState } from 'react'
import { ApiError } from '@/core/http/ApiError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { VaultApi } from '../api/VaultApi'
import { VAULT_OFFLINE } from '../api/vaultCalls'
import { secretMethod, secretText, type VaultSecret } from '../api/VaultSecret'
import { isLongEnough, TOO_SHORT } from '../entry/patternGrid'
import { PIN_LENGTH } from '../entry/PinKeypad'
import { unwrapMasterKey } from '../keys/masterKeyEnvelope'
import { unwrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import type { KeyBytes } from '../keys/sealing'
import { noteVaultMethod, usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'
import { enterVault, type ProvenSession, type StillWanted } from './enterVault'
import { repairFingerprint } from './repairFingerprint'
import { replaceUnsavedCode, setUpVault } from './setUpVault'
import { isCodeUnsaved, markCodeUnsaved } from './unsavedCode'
import { useFingerprintPrompt } from './useFingerprintPrompt'
import { useStillWanted } from './useStillWanted'

/** How the space is unlocked: with its PIN or pattern, or with the login password until one of them is set. */
type VaultUnlockMethod = 'pin' | 'pattern' | 'account'

const methodOf = ({ methods }: VaultStatus): VaultUnlockMethod =>
  methods.includes('passcode') ? 'pin' : methods.includes('pattern') ? 'pattern' : 'account'

/** The login password was correct. The space is unlocked when its setup is finished. */
interface PendingSession extends ProvenSession {
  provenAt: number
}

type Step =
  | { name: 'password' }
  | { name: 'recovery' }
  | { name: 'newPin'; session: PendingSession }
  | { name: 'code'; session: PendingSession; code: string }

const PASSWORD: Step = { name: 'password' }

/**
 * Creates a new recovery code. Returns undefined after a failure: then the space is unlocked without a new code, and
 * the next unlock tries again.
 */
const makeCodeAgain = (...keys: Parameters<typeof replaceUnsavedCode>): Promise<string | undefined> =>
  replaceUnsavedCode(...keys).catch((failure: unknown) => {
    appLogger.warn('[PrivacyVault] 生成恢复码失败', { error: failureText(failure) })
    return undefined
  })

export type VaultUnlock = ReturnType<typeof useVaultUnlock>

export function useVaultUnlock(status: VaultStatus) {
  const [step, setStep] = useState<Step>(PASSWORD)
  const [pin, setPin] = useState('')
  const [error, setError] = useState<string>()
  const [isSubmitting, setIsSubmitting] = useState(false)
  /** Counts the failures. Used as `key`, so that each of them clears the drawn pattern. */
  const [tries, setTries] = useState(0)
  const running = useRef<StillWanted>(undefined)
  /**
   * The master key while the recovery code is shown. It isn't stored with `useState`, because React may keep old states
   * in memory, and the key must be erased after use.
   */
  const newKey = useRef<KeyBytes>(undefined)
  const method = methodOf(status)

  const rest = () => {
    running.current = undefined
    setIsSubmitting(false)
    setPin('')
  }
  const begin = useStillWanted(() => {
    // Leaving the app gives up an unlock, but not the setup of a new space: its recovery code is shown only once.
    if (step.name !== 'newPin') rest()
  })
  useEffect(
    () => () => {
      running.current = undefined
      newKey.current?.fill(0)
      newKey.current = undefined
    },
    [],
  )
  // When the connection is back, the message about being offline is removed.
  useEffect(
    () =>
      networkService.addListener(({ connected }) => {
        if (connected) setError((said) => (said === VAULT_OFFLINE ? undefined : said))
      }),
    [],
  )

  const fail = (text: string) => {
    setError(text)
    setTries((count) => count + 1)
    setPin('')
  }
  /** Runs one attempt at a time. The result of an attempt that was given up is ignored. */
  const attempt = async (work: (isWanted: StillWanted) => Promise<unknown>, otherwise: string) => {
    if (running.current) return
    const isWanted = begin()
    running.current = isWanted
    setIsSubmitting(true)
    setError(undefined)
    try {
      await work(isWanted)
    } catch (failure) {
      appLogger.warn('[PrivacyVault] 解锁失败', { error: failureText(failure) })
      if (running.current === isWanted) fail(messageOf(failure, otherwise))
      // Another device has set up the space or changed its unlock method, so the status is reloaded.
      const isOutdated = failure instanceof ApiError && failure.code === 'VAULT_METHOD_CHANGED'
      if (isOutdated) void usePrivacyVaultStore.getState().init()
    }
    if (running.current !== isWanted) return
    running.current = undefined
    setIsSubmitting(false)
  }
  const enter = async (session: ProvenSession, masterKey: KeyBytes, isWanted: StillWanted) => {
    const isOpen = await enterVault(session, masterKey, isWanted)
    if (isOpen) void repairFingerprint(status)
    return isOpen
  }

  const showCode = (code: string, masterKey: KeyBytes, session: PendingSession) => {
    newKey.current = masterKey
    setStep({ name: 'code', session, code })
  }
  const setUp = async (secret: VaultSecret, session: PendingSession) => {
    try {
      const { masterKey, recoveryCode } = await setUpVault(secret)
      // The user may have left the page. The next unlock shows a new code.
      if (!running.current) return void masterKey.fill(0)
      showCode(recoveryCode, masterKey, session)
      noteVaultMethod(secretMethod(secret))
    } catch (failure) {
      // The response may have been lost after the space was set up. Then the new secret already unlocks it.
      await usePrivacyVaultStore.getState().init()
      const isSetUp = !!usePrivacyVaultStore.getState().status?.methods.length
      const isOver = failure instanceof ApiError && failure.code === 'VAULT_LOCKED'
      if (isSetUp || isOver) setStep(PASSWORD)
      throw isSetUp ? new Error('隐私空间已设置好密码，请用它解锁') : failure
    }
  }
  const unlock = (secret: VaultSecret | { accountPassword: string }) =>
    attempt(async (isWanted) => {
      const { keyEnvelope, ...proven } = await VaultApi.unlockVault(secret)
      if (!isWanted()) return
      const session = { ...proven, provenAt: Date.now() }
      if (keyEnvelope) {
        const masterKey = await unwrapMasterKey(keyEnvelope, secretText(secret))
        const code = isCodeUnsaved() && (await makeCodeAgain(session.token, keyEnvelope, masterKey))
        if (code && isWanted()) showCode(code, masterKey, session)
        else await enter(session, masterKey, isWanted)
      } else if ('accountPassword' in secret) setStep({ name: 'newPin', session })
      else await setUp(secret, session)
    }, '解锁失败，请重试')

  return {
    step,
    method,
    pin,
    error,
    isSubmitting,
    tries,
    fingerprint: useFingerprintPrompt(status, setError),
    clearError: () => setError(undefined),
    typePin: (value: string) => {
      setPin(value)
      setError(undefined)
      if (value.length === PIN_LENGTH) void unlock({ passcode: value })
    },
    drawPattern: (pattern: string) => {
      if (isLongEnough(pattern)) void unlock({ pattern })
      else fail(TOO_SHORT)
    },
    enterPassword: (accountPassword: string) => void unlock({ accountPassword }),
    choosePin: (passcode: string, repeated: string) => {
      if (step.name !== 'newPin') return
      if (passcode === repeated) void attempt(() => setUp({ passcode }, step.session), '设置失败，请重试')
      else setError('两次输入的密码不一致')
    },
    noteCodeSaved: (isSaved: boolean) => markCodeUnsaved(!isSaved),
    /** Called when the user has saved the recovery code. */
    finishSetUp: () =>
      void attempt(async (isWanted) => {
        const masterKey = newKey.current
        if (step.name !== 'code' || !masterKey) return
        // `enter` erases the key, so another attempt can't use it.
        newKey.current = undefined
        const { token, expiresIn, provenAt } = step.session
        const secondsLeft = expiresIn - (Date.now() - provenAt) / 1000
        const isInTime = secondsLeft > 0
        const isOpen = await enter({ token, expiresIn: secondsLeft }, masterKey, () => isInTime && isWanted())
        if (!isOpen) setStep(PASSWORD)
        if (!isInTime) throw new Error('隐私空间未解锁或已过期，请重新解锁')
      }, '解锁失败，请重试'),
    chooseRecovery: (isWished: boolean) => {
      setStep(isWished ? { name: 'recovery' } : PASSWORD)
      setError(undefined)
    },
    enterRecoveryCode: (code: string) =>
      void attempt(async (isWanted) => {
        const { recoveryEnvelope, ...session } = await VaultApi.recoveryUnlock(code)
        const masterKey = await unwrapMasterKeyWithRecoveryCode(recoveryEnvelope, code)
        markCodeUnsaved(false)
        await enter(session, masterKey, isWanted)
      }, '恢复码不正确，请重试'),
  }
}
