import { useEffect } from 'react'
import { create } from 'zustand'
import { whenUserReturns } from '@/core/activity/whenUserReturns'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { userStore } from '@/core/session/userStore'
import { truncateText } from '@/core/text/plainText'
import { UsersApi } from './UsersApi'

export const DEFAULT_ASSISTANT_NAME = '岚汐管家'
export const ASSISTANT_NAME_MAX_LENGTH = 10
const NAME_KEY = 'velmorine:assistant-name'

interface AssistantNameStore {
  /** The last known name that the user gave the assistant; null if there is none or it is unknown. */
  name: string | null
  loaded: boolean
  setName: (name: string | null) => void
}

export const useAssistantNameStore = create<AssistantNameStore>()((set) => ({
  name: userStore.read(NAME_KEY),
  loaded: false,
  setName: (name) => {
    // Makes `loadAssistantName` ignore a response that is still on its way: it has the old name.
    loading = undefined
    if (name) userStore.write(NAME_KEY, name)
    else userStore.remove(NAME_KEY)
    set({ name, loaded: true })
  },
}))

export const setAssistantName = (name?: string | null): void =>
  useAssistantNameStore.getState().setName(name?.trim() || null)

/** Shortens the name for narrow titles. */
export const clampAssistantName = (name: string): string => truncateText(name, ASSISTANT_NAME_MAX_LENGTH)

export function useAssistantName(): string {
  const name = useAssistantNameStore((store) => store.name)
  useEffect(loadAssistantName, [])
  return name || DEFAULT_ASSISTANT_NAME
}

/** Called at the end of a session: the next user's assistant may have another name. */
export function forgetAssistantName(): void {
  loading = undefined
  userStore.remove(NAME_KEY)
  useAssistantNameStore.setState({ name: null, loaded: false })
}
onSessionEnd('traces', forgetAssistantName)

let loading: Promise<void> | undefined
let stopWaiting: (() => void) | undefined

/**
 * Reads the name if it isn't loaded yet. After a failure the last known name stays, and the name is read again by the
 * next screen or when the connection is back.
 */
function loadAssistantName(): void {
  if (loading || useAssistantNameStore.getState().loaded) return
  stopWaiting?.()
  stopWaiting = undefined
  // If another user has signed in before the response arrives, the response is ignored.
  const isCurrent = () => loading === request
  const request: Promise<void> = UsersApi.getAssistantSettings<{ name?: string | null } | undefined>().then(
    (settings) => {
      if (isCurrent()) setAssistantName(settings?.name)
    },
    (failure: unknown) => {
      appLogger.warn('[AssistantName] 加载管家名失败，沿用已知的名字', { error: failureText(failure) })
      if (!isCurrent()) return
      loading = undefined
      stopWaiting = whenServerReturns(loadAssistantName)
    },
  )
  loading = request
}

// The user may have changed the name on another device meanwhile.
whenUserReturns(() => {
  if (!useAssistantNameStore.getState().loaded) return
  useAssistantNameStore.setState({ loaded: false })
  loadAssistantName()
})
