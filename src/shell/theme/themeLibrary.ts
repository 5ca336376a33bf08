import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { sets } from '@/core/http/writes'
import { themeLibraryChanged } from './appearanceBus'
import type { CustomTheme } from './applyThemeToDocument'
import { normalizeThemeSpec, type ThemeSpec } from './themeFormat'

/** A theme as it is saved in the library. It has a `userId` only after it was applied. */
export type SavedTheme = Omit<CustomTheme, 'userId'>

interface NewTheme {
  name: string
  /** The theme on which the new one is based. */
  parentId: string
  /** Identifies the request, so that a retry doesn't create a second theme. */
  requestKey: string
  spec: ThemeSpec
}

const THEMES = '/users/me/themes'

const checked = (theme: SavedTheme): SavedTheme => ({ ...theme, spec: normalizeThemeSpec(theme.spec) })

/** The user's own themes, which are saved in the account. */
export const themeLibraryApi = {
  listThemes: async (): Promise<SavedTheme[]> =>
    unwrapData(await typedApiClient.GET<SavedTheme[]>(THEMES)).map(checked),

  getTheme: async (id: string, signal?: AbortSignal): Promise<SavedTheme> =>
    checked(unwrapData(await typedApiClient.GET<SavedTheme>(`${THEMES}/{id}`, { params: { path: { id } }, signal }))),

  async createTheme(body: NewTheme): Promise<SavedTheme> {
    const theme = checked(unwrapData(await sets.POST<SavedTheme>(THEMES, { body })))
    themeLibraryChanged()
    return theme
  },

  async renameTheme(id: string, name: string): Promise<SavedTheme> {
    const options = { params: { path: { id } }, body: { name } }
    const theme = checked(unwrapData(await sets.PATCH<SavedTheme>(`${THEMES}/{id}`, options)))
    themeLibraryChanged()
    return theme
  },

  async deleteTheme(id: string): Promise<void> {
    await deleteOnce(`${THEMES}/${pathSegment(id)}`)
    themeLibraryChanged({ deletedId: id })
  },
}

export const makeThemePrompt = (): string =>
  '我想制作自己的 App 主题。请问我喜欢什么风格、配色，以及是否使用自己的图片或 AI 生成背景，然后制作主题预览。'
