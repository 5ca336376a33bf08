import { apiClient } from '@/core/http/apiClient'
import { doAgain } from '@/core/http/doOnce'
import { pathSegment } from '@/core/http/pathSegment'

export interface PluginStateRecord {
  id: string
  /** Anything but true: switched off for all accounts. */
  enabled: boolean
  userEnabled?: boolean
}

/** Which plug-ins there are for the user. */
export const PluginsApi = {
  list: () => apiClient.get<PluginStateRecord[]>('/plugins'),
  /** Answers with the whole list after the change. */
  toggle: (id: string, enabled: boolean) =>
    doAgain(async () => apiClient.patch<PluginStateRecord[]>(`/plugins/${pathSegment(id)}`, { enabled })),
}
