import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import type { AccountUser } from './AuthApi'

type Body = Record<string, unknown>

const customFunction = (id: string): string => `/users/me/custom-functions/${pathSegment(id)}`

/** The signed-in user's own account and its settings. */
export const UsersApi = {
  getMe: () => apiClient.get<AccountUser>('/users/me'),
  getStats: <T>() => apiClient.get<T>('/users/me/stats'),
  completeOnboarding: () => apiClient.post<unknown>('/users/me/onboarding-complete'),
  getOnboardingStatus: () => apiClient.get<{ completed: boolean }>('/users/me/onboarding-status'),
  updateSettings: <T>(settings: Body) => apiClient.patch<T>('/users/me/settings', settings),
  getAssistantSettings: <T>() => apiClient.get<T>('/users/me/assistant-settings'),
  updateAssistantSettings: <T>(settings: Body) => apiClient.patch<T>('/users/me/assistant-settings', settings),
  syncTimeZone: (timeZone: string) => apiClient.patch<unknown>('/users/me/assistant-settings/timezone', { timeZone }),

  listCustomFunctions: <T>() => apiClient.get<T>('/users/me/custom-functions'),
  createCustomFunction: <T>(body: Body) => apiClient.post<T>('/users/me/custom-functions', body),
  updateCustomFunction: <T>(id: string, body: Body) => apiClient.patch<T>(customFunction(id), body),
  deleteCustomFunction: (id: string) => apiClient.delete<unknown>(customFunction(id)),
  reorderCustomFunctions: (ids: string[]) => apiClient.post<unknown>('/users/me/custom-functions/reorder', { ids }),
  updateToolbarOrder: (ids: string[]) => apiClient.patch<unknown>('/users/me/toolbar-order', { ids }),

  getNavLayout: <T>() => apiClient.get<T>('/users/me/nav-layout'),
  updateNavLayout: <T>(layout: unknown) => apiClient.patch<T>('/users/me/nav-layout', { layout }),

  requestDeletion: ({ accountName, password }: { accountName: string; password: string }) =>
    apiClient.post<unknown>('/users/me/delete-request', { confirm: true, accountName, password }),
}
