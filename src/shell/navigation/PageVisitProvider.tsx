import { createContext, useEffect, useState, type ReactNode } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { getStoredToken } from '@/core/http/httpCore'
import { assertOk } from '@/core/http/typedApiClient'
import { queued } from '@/core/http/writes'
import { PageVisitRecorder } from './PageVisitRecorder'

export const PageVisitContext = createContext<PageVisitRecorder | undefined>(undefined)

interface PageVisitProviderProps {
  userId?: string | null
  token?: string | null
  children: ReactNode
}

/** Tells the server which pages the signed-in user opens. */
export function PageVisitProvider({ userId, token, children }: PageVisitProviderProps) {
  const [owner, setOwner] = useState({ userId, recorder: newRecorder(userId) })
  // Each user has a separate recorder, because the visits must not be sent for another user.
  if (owner.userId !== userId) setOwner({ userId, recorder: newRecorder(userId) })
  const { recorder } = owner
  const { foreground, online } = usePageActivity()

  useEffect(() => {
    if (!recorder || !token || !foreground || !online) return
    return recorder.attach(async (visits, signal) => {
      if (getStoredToken() !== token) throw new Error('Session changed')
      assertOk(await queued.POST('/page-visits', { body: { visits }, signal, keepalive: true }))
    })
  }, [recorder, token, foreground, online])

  return <PageVisitContext value={recorder}>{children}</PageVisitContext>
}

const newRecorder = (userId?: string | null) => (userId ? new PageVisitRecorder() : undefined)
