import { apiClient } from '@/core/http/apiClient'
import { classifyError } from '@/core/http/classifyError'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { assertOk } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { queued, creates, sets } from '@/core/http/writes'
import type { AssistantSettings } from './AssistantSettings'
import { AuthApi, type AccountUser } from './AuthApi'

export interface CustomFunctionInput {
  name: string
  icon?: string
  prompt: string
}

/** A quick message: a prompt that the user has saved, to send it with one tap. */
export interface CustomFunction extends CustomFunctionInput {
  id: string
}

/** The field that a deletion request adds to the account's settings. */
type Deletion = { deletionRequestedAt?: string } | undefined

/** True if the server says that the session has ended. Any other failure is thrown again. */
function isSessionOver(failure: unknown): boolean {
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
  /** The browser finishes this request even if the app is closed meanwhile. */
  updateAssistantSettings: async (changes: AssistantSettings): Promise<void> =>
    assertOk(await sets.PATCH('/users/me/assistant-settings', { body: changes, keepalive: true })),
  syncTimeZone: (timeZone: string) => queued.patch('/users/me/assistant-settings/timezone', { timeZone }),

  listCustomFunctions: () => apiClient.get<CustomFunction[]>('/users/me/custom-functions'),
  createCustomFunction: (input: CustomFunctionInput & { clientId: string }) =>
    creates.post<CustomFunction>('/users/me/custom-functions', input),
  updateCustomFunction: async (id: string, changes: Partial<CustomFunctionInput>) =>
    sets.patch<CustomFunction>(customFunction(id), changes),
  deleteCustomFunction: async (id: string) => deleteOnce(customFunction(id)),
  reorderCustomFunctions: (ids: string[]) => sets.post('/users/me/custom-functions/reorder', { ids }),
  updateToolbarOrder: (ids: string[]) => sets.patch('/users/me/toolbar-order', { ids }),

  /** The caller has to validate the layout, because another version of the app may have stored it. */
  getNavLayout: () => apiClient.get('/users/me/nav-layout'),
  updateNavLayout: (layout: unknown) => sets.patch('/users/me/nav-layout', { layout }),

  /**
   * Deletes the account. The request can't be repeated, because it ends the session. If its response is lost, an ended
   * session or `deletionRequestedAt` shows that the request has worked.
   */
  requestDeletion: ({ accountName, password }: { accountName: string; password: string }) =>
    writeOnce(
      () => apiClient.post('/users/me/delete-request', { confirm: true, accountName, password }),
      () => AuthApi.getMe().then(({ settings }) => !!(settings as Deletion)?.deletionRequestedAt, isSessionOver),
      '没有等到答复，账号可能已经注销。联网后再打开就知道',
    ),
}
