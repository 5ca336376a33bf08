import { apiClient } from '@/core/http/apiClient'
import { classifyError } from '@/core/http/classifyError'
import { deleteOnce } from '@/core/http/deleteOnce'
import { doOnce } from '@/core/http/doOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { assertOk } from '@/core/http/typedApiClient'
import { kept, makes, sets } from '@/core/http/writes'
import type { AssistantSettings } from './AssistantSettings'
import { AuthApi, type AccountUser } from './AuthApi'

export interface CustomFunctionInput {
  name: string
  icon?: string
  prompt: string
}

/** A quick message: a prompt of the user's own, one tap away. */
export interface CustomFunction extends CustomFunctionInput {
  id: string
}

/** For a moment the account still answers. */
type Deletion = { deletionRequestedAt?: string } | undefined

/** The server's own word that the session is over; without any word the failure goes on. */
function isEnded(failure: unknown): boolean {
  if (classifyError(failure) === 'revoked') return true
  throw failure
}

const customFunction = (id: string): string => `/users/me/custom-functions/${pathSegment(id)}`

/** The signed-in user's own account and its settings. */
export const UsersApi = {
  getMe: () => apiClient.get<AccountUser>('/users/me'),
  getStats: () => apiClient.get<{ streakDays: number }>('/users/me/stats'),
  completeOnboarding: () => sets.post('/users/me/onboarding-complete'),
  getOnboardingStatus: () => apiClient.get<{ completed: boolean }>('/users/me/onboarding-status'),
  updateSettings: (settings: Record<string, unknown>) => sets.patch('/users/me/settings', settings),

  getAssistantSettings: <T = AssistantSettings>() => apiClient.get<T>('/users/me/assistant-settings'),
  /** Arrives even when the app is being closed. */
  updateAssistantSettings: async (changes: AssistantSettings): Promise<void> =>
    assertOk(await sets.PATCH('/users/me/assistant-settings', { body: changes, keepalive: true })),
  syncTimeZone: (timeZone: string) => kept.patch('/users/me/assistant-settings/timezone', { timeZone }),

  listCustomFunctions: () => apiClient.get<CustomFunction[]>('/users/me/custom-functions'),
  createCustomFunction: (input: CustomFunctionInput & { clientId: string }) =>
    makes.post<CustomFunction>('/users/me/custom-functions', input),
  updateCustomFunction: async (id: string, changes: Partial<CustomFunctionInput>) =>
    sets.patch<CustomFunction>(customFunction(id), changes),
  deleteCustomFunction: async (id: string) => deleteOnce(customFunction(id)),
  reorderCustomFunctions: (ids: string[]) => sets.post('/users/me/custom-functions/reorder', { ids }),
  updateToolbarOrder: (ids: string[]) => sets.patch('/users/me/toolbar-order', { ids }),

  /** In whatever shape it was stored. */
  getNavLayout: () => apiClient.get('/users/me/nav-layout'),
  updateNavLayout: (layout: unknown) => sets.patch('/users/me/nav-layout', { layout }),

  /** The request cannot be repeated: by then the session has ended. */
  requestDeletion: ({ accountName, password }: { accountName: string; password: string }) =>
    doOnce(
      () => apiClient.post('/users/me/delete-request', { confirm: true, accountName, password }),
      () => AuthApi.getMe().then(({ settings }) => !!(settings as Deletion)?.deletionRequestedAt, isEnded),
      '没有等到答复，账号可能已经注销。联网后再打开就知道',
    ),
}
