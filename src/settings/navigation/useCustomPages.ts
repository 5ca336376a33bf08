import { useAuth } from '@/auth/useAuth'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { useCustomWorkspace } from '@/workspace/data/useCustomWorkspace'

const NONE: WorkspacePage[] = []

/** The pages of the user's own workspace. Empty until they are loaded. */
export const useCustomPages = (): readonly WorkspacePage[] =>
  useCustomWorkspace(useAuth().user?.id, { withTemplates: false }).data?.active?.spec.pages ?? NONE
