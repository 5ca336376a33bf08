import { useEffect, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { workspaceApi } from '@/workspace/workspaceApi'

interface CustomPage {
  id: string
  label: string
}

const NONE: CustomPage[] = []

/** The pages of the user's own workspace; none while they are unknown. */
export function useCustomPages(): readonly CustomPage[] {
  const userId = useAuth().user?.id
  const [loaded, setLoaded] = useState<{ userId: string; pages: CustomPage[] }>()
  useEffect(() => {
    if (!userId) return undefined
    const request = new AbortController()
    workspaceApi.read(request.signal).then(
      ({ active }) => {
        if (!request.signal.aborted) setLoaded({ userId, pages: active?.spec.pages ?? NONE })
      },
      () => undefined,
    )
    return () => request.abort()
  }, [userId])
  return loaded && loaded.userId === userId ? loaded.pages : NONE
}
