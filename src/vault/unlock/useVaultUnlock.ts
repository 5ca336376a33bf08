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

/** What opens the space now: its own secret, or the login password until one is set. */
type VaultUnlockMethod = 'pin' | 'pattern' | 'account'

const methodOf = ({ methods }: VaultStatus): VaultUnlockMethod =>
  methods.includes('passcode') ? 'pin' : methods.includes('pattern') ? 'pattern' : 'account'

/** The password was right; the space opens when its set-up is done. */
interface PendingSession extends ProvenSession {
  provenAt: number
}

type Step =
  | { name: 'password' }
  | { name: 'recovery' }
  | { name: 'newPin'; session: PendingSession }
  | { name: 'code'; session: PendingSession; code: string }

const PASSWORD: Step = { name: 'password' }

/** Nothing when it fails: the space opens all the same, and the next unlock tries again. */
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
  /** Counts the failures. Each of them empties the drawn pattern. */
  const [tries, setTries] = useState(0)
  const running = useRef<StillWanted>(undefined)
  /** The master key of a new space, until the user enters it. React keeps copies of its state, and this has none. */
  const newKey = useRef<KeyBytes>(undefined)
  const method = methodOf(status)

  const rest = () => {
    running.current = undefined
    setIsSubmitting(false)
    setPin('')
  }
  const begin = useStillWanted(() => {
    // A set-up goes on: its code is shown once, and nothing is open yet.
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
  // What the link refused may be tried again as soon as it is back.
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
  /** One attempt at a time. The answer to one that was given up changes nothing any more. */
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
      // Another device has set the space up, or changed how it opens.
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
      // The page may be gone; the next unlock shows a new code.
      if (!running.current) return void masterKey.fill(0)
      showCode(recoveryCode, masterKey, session)
      noteVaultMethod(secretMethod(secret))
    } catch (failure) {
      // Its answer may have been lost after the space was set up: then the new secret opens it already.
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
    /** The code is saved. */
    finishSetUp: () =>
      void attempt(async (isWanted) => {
        const masterKey = newKey.current
        if (step.name !== 'code' || !masterKey) return
        // Its bytes are overwritten whatever comes of it, so it must not be used a second time.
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
