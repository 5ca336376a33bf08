import { useEffect, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { MessageCardShell } from '../../MessageCardShell'
import { adminInlineApi, type AdminReference, type AdminReferenceKind } from './adminInlineApi'
import { AdminInlineApproval } from './AdminInlineApproval'
import { adminErrorText, AdminNote } from './AdminNote'

const REFERENCE = /^admin_(action|result)_([\da-f-]{36})$/

/**
 * Shows the administrative operation that a reply refers to, but only to administrators. The server checks the role
 * again.
 */
export function AdminInlineReference({ reference }: { reference: string }) {
  const { user, sessionStatus } = useAuth()
  const [, kind, id] = REFERENCE.exec(reference) ?? []
  const isAdmin = sessionStatus === 'online-authed' && user?.role === 'super_admin' && user.status === 'active'
  if (!id || !isAdmin) return null
  return <AdminInlineLoader key={`${user.id} ${reference}`} kind={kind as AdminReferenceKind} id={id} />
}

function AdminInlineLoader({ kind, id }: { kind: AdminReferenceKind; id: string }) {
  const [read, setRead] = useState<AdminReference>()
  useEffect(() => {
    const controller = new AbortController()
    adminInlineApi.read(kind, id, controller.signal).then(setRead, (failure: unknown) => {
      if (!controller.signal.aborted) setRead({ message: adminErrorText(failure) })
    })
    return () => controller.abort()
  }, [kind, id])
  if (!read) return <MessageCardShell inChat loading />
  if (!read.proposal) return <AdminNote>{read.message}</AdminNote>
  if (kind === 'result') return null
  return <AdminInlineApproval proposal={read.proposal} fingerprintEnabled={read.fingerprintEnabled ?? false} />
}
