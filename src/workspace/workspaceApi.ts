import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

export interface WorkspaceState {
  id: string
  /** What the user sees now; null before there is anything. */
  active: { spec: { pages: { id: string; label: string }[] } } | null
}

/** The workspace that the assistant builds for the user. */
export const workspaceApi = {
  read: async (signal?: AbortSignal) =>
    unwrapData(await typedApiClient.GET<WorkspaceState>('/custom-workspace', { signal })),
}
