import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

export interface PluginStateRecord {
  id: string
  /** Any value except `true` means that the plug-in is switched off for all accounts. */
  enabled: boolean
  userEnabled?: boolean
}

/** The plug-ins that are available to the user. */
export const PluginsApi = {
  list: () => apiClient.get<PluginStateRecord[]>('/plugins'),
  /** Answers with the whole list after the change. */
  toggle: (id: string, enabled: boolean) => sets.patch<PluginStateRecord[]>(`/plugins/${pathSegment(id)}`, { enabled }),
}
