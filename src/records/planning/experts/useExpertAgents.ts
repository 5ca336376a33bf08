import { useEffect } from 'react'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { GoalsApi } from '@/services/GoalsApi'

export interface ExpertAgent {
  id: string
  name: string
  title?: string
  avatar?: string | null
  /** Whether this is the assistant itself. */
  isCore?: boolean
  domain?: string | null
  description?: string | null
  tags?: readonly string[] | null
}

/** All accounts have the same experts, so they are kept when another user signs in. */
const useLibrary = create<{ agents?: ExpertAgent[] }>()(() => ({}))
let running: Promise<ExpertAgent[]> | undefined

/** Loads the experts once for all callers. After a failure, the next call tries again. */
export function loadExpertAgents(): Promise<ExpertAgent[]> {
  const { agents } = useLibrary.getState()
  if (agents) return Promise.resolve(agents)
  running ??= GoalsApi.getExpertAgents<ExpertAgent[]>()
    .then((loaded) => {
      useLibrary.setState({ agents: loaded })
      return loaded
    })
    .finally(() => (running = undefined))
  return running
}

const NONE: ExpertAgent[] = []

/** All experts; an empty list until they are loaded. */
export function useExpertAgents(): ExpertAgent[] {
  useEffect(() => {
    loadExpertAgents().catch((failure: unknown) =>
      appLogger.warnUnlessTransient('[useExpertAgents] 加载智囊库失败', failure),
    )
  }, [])
  return useLibrary(({ agents }) => agents ?? NONE)
}

/** The URLs of the experts' pictures by expert id. */
export function useExpertAvatarMap(): ReadonlyMap<string, string> {
  return new Map(useExpertAgents().flatMap(({ id, avatar }) => (avatar ? [[id, avatar]] : [])))
}
