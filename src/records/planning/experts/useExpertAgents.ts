import { useEffect } from 'react'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { GoalsApi } from '@/services/GoalsApi'

export interface ExpertAgent {
  id: string
  name: string
  title?: string
  avatar?: string | null
  /** The assistant itself. */
  isCore?: boolean
  domain?: string | null
  description?: string | null
  tags?: readonly string[] | null
}

/** The same experts for every account, so they stay when another user signs in. */
const useLibrary = create<{ agents?: ExpertAgent[] }>()(() => ({}))
let running: Promise<ExpertAgent[]> | undefined

/** Asks once for all who want to know; after a failure the next one asks again. */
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

/** All experts; none until they are known. */
export function useExpertAgents(): ExpertAgent[] {
  useEffect(() => {
    loadExpertAgents().catch((failure: unknown) =>
      appLogger.warnUnlessTransient('[useExpertAgents] 加载智囊库失败', failure),
    )
  }, [])
  return useLibrary(({ agents }) => agents ?? NONE)
}

/** The pictures of those who have one, by their id. */
export function useExpertAvatarMap(): ReadonlyMap<string, string> {
  return new Map(useExpertAgents().flatMap(({ id, avatar }) => (avatar ? [[id, avatar]] : [])))
}
