/*
 * Builds the relative URLs of the workspace pages and project conversations, with escaped values
 * and without the parameters that don't apply.
 */
import type { WorkspaceGeneration } from '@/services/workspaceRecords'
import { GROWTH_ANALYSIS_MODE, GROWTH_PAGE_ID } from '../spec/specKinds'

export const workspacePreviewUrl = (versionId: string, mode?: string): string =>
  `/custom?${new URLSearchParams({ preview: versionId, ...(mode === GROWTH_ANALYSIS_MODE && { seg: GROWTH_PAGE_ID }) }).toString()}`

export function workspaceEditorUrl(base?: string, mode?: string): string {
  // Spreading a missing value adds no key. With the base `v1` and no mode, the result is
  // `/custom/edit?base=v1`. With neither, even the question mark is left out.
  const query = new URLSearchParams({ ...(base && { base }), ...(mode && { mode }) }).toString()
  return `/custom/edit${query && `?${query}`}`
}

export const projectConversationUrl = (id: string): string => `/project-conversation?id=${encodeURIComponent(id)}`

/** The page on which the user can follow a running request. */
export const generationUrl = ({ conversationId, baseVersionId, mode }: WorkspaceGeneration): string =>
  conversationId ? projectConversationUrl(conversationId) : workspaceEditorUrl(baseVersionId, mode)
