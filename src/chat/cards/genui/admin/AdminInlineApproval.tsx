import { useEffect, useState } from 'react'
import { useBusy } from '@/ui/form/useBusy'
import { AdminActionCard } from './AdminActionCard'
import { adminInlineApi, canSignWithFingerprint, signAdminChallenge, type AdminProposal } from './adminInlineApi'
import { adminErrorText, AdminNote } from './AdminNote'
import { AdminVerificationForm } from './AdminVerificationForm'

interface AdminInlineApprovalProps {
  proposal: AdminProposal
  /** The administrator has already set up the confirmation by fingerprint. */
  fingerprintEnabled: boolean
}

const STATUS_TEXTS = new Map([
  ['confirmed', '操作已完成'],
  ['rejected', '已取消操作'],
  ['expired', '提案已过期，请重新发起'],
  ['executing', '操作已领取，结果可在操作审计中查看。'],
  ['failed', '操作结果未能确认，请在后台核对。'],
])

/** An administrative operation. It is executed only after the administrator has verified their identity. */
export function AdminInlineApproval({ proposal, fingerprintEnabled }: AdminInlineApprovalProps) {
  const { id, status } = proposal
  const [canSign, setCanSign] = useState(false)
  const [isVerifying, setIsVerifying] = useState(false)
  const [message, setMessage] = useState('')
  const [error, setError] = useState('')
  const { isBusy, run } = useBusy()
  useEffect(() => {
    let isGone = false
    canSignWithFingerprint().then(
      (available) => !isGone && setCanSign(available),
      () => undefined,
    )
    return () => {
      isGone = true
    }
  }, [])

  /** Reads the result of the operation, in case the response to the decision was lost. */
  const findOutcome = async () => {
    const { proposal: now } = await adminInlineApi.read('action', id)
    if (!now || now.status === 'pending') return undefined
    if (now.status === 'confirmed') return adminInlineApi.read('result', id)
    return { message: STATUS_TEXTS.get(now.status) }
  }
  const decide = (send: () => Promise<{ message?: string }>) =>
    run(async () => {
      setError('')
      try {
        setMessage((await send()).message || '操作已完成')
      } catch (failure) {
        setError(adminErrorText(failure))
      }
    })
  const text = message || STATUS_TEXTS.get(status)
  if (text) return <AdminNote>{text}</AdminNote>
  return (
    <AdminActionCard
      proposal={proposal}
      busy={isBusy}
      error={error}
      onContinue={() => setIsVerifying(true)}
      onCancel={() => void decide(() => adminInlineApi.reject(id, findOutcome))}
      verification={
        isVerifying && (
          <AdminVerificationForm
            busy={isBusy}
            canSign={canSign}
            fingerprintEnabled={fingerprintEnabled}
            onSubmit={(password, biometric) =>
              decide(async () =>
                adminInlineApi.confirm(
                  id,
                  biometric ? await signAdminChallenge(id, password) : { password },
                  findOutcome,
                ),
              )
            }
            onClose={() => setIsVerifying(false)}
          />
        )
      }
    />
  )
}
