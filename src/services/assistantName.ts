import { useEffect } from 'react'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { truncateText } from '@/core/text/plainText'
import { UsersApi } from './UsersApi'

export const DEFAULT_ASSISTANT_NAME = '岚汐管家'
export const ASSISTANT_NAME_MAX_LENGTH = 10

interface AssistantNameStore {
  /** What the user calls the steward; null while that is unknown or nothing. */
  name: string | null
  loaded: boolean
  setName: (name: string | null) => void
}

export const useAssistantNameStore = create<AssistantNameStore>()((set) => ({
  name: null,
  loaded: false,
  setName: (name) => set({ name, loaded: true }),
}))

export const setAssistantName = (name?: string | null): void =>
  useAssistantNameStore.getState().setName(name?.trim() || null)

/** For narrow titles. */
export const clampAssistantName = (name: string): string => truncateText(name, ASSISTANT_NAME_MAX_LENGTH)

export function useAssistantName(): string {
  const name = useAssistantNameStore((store) => store.name)
  useEffect(loadAssistantName, [])
  return name || DEFAULT_ASSISTANT_NAME
}

/** At sign-out: the next user's steward has a name of its own. */
export function forgetAssistantName(): void {
  loading = undefined
  useAssistantNameStore.setState({ name: null, loaded: false })
}

let loading: Promise<string | null | undefined> | undefined

function loadAssistantName(): void {
  if (loading || useAssistantNameStore.getState().loaded) return
  const request = UsersApi.getAssistantSettings<{ name?: string | null } | undefined>().then(
    (settings) => settings?.name,
    (failure: unknown) => {
      appLogger.warn('[AssistantName] 加载管家名失败，使用默认名', { error: failureText(failure) })
      return null
    },
  )
  loading = request
  void request.then((name) => {
    // Another user may have signed in meanwhile.
    if (loading !== request) return
    loading = undefined
    setAssistantName(name)
  })
}
