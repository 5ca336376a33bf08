import { toast } from 'sonner'
import type { CustomTheme } from '@/shell/theme/applyThemeToDocument'
import { themeIconKeys, type ThemeIconKey } from '@/shell/theme/themeFormat'
import { themeLibraryApi, type SavedTheme } from '@/shell/theme/themeLibrary'
import { matchIconFileName } from './iconFileNames'

/** The server expects a `requestKey` of this length. */
const KEY_LENGTH = 16

export type IconMap = Partial<Record<ThemeIconKey, string>>

/** A file that the user has chosen in the drive. */
export interface PickedFile {
  fileId: string
  type: string
  url: string
  filename: string
}

export const hasChanged = (draft: IconMap, applied: IconMap = {}): boolean =>
  themeIconKeys.some((key) => draft[key] !== applied[key])

/** Assigns images to icons by their file names. If several images match an icon, the last one is used. */
export function importIconPack(images: readonly PickedFile[]): IconMap {
  if (!images.length) {
    toast.error('请选择图片文件')
    return {}
  }
  const matches = images.map((image) => [matchIconFileName(image.filename, themeIconKeys), image] as const)
  const icons: IconMap = Object.fromEntries(matches.flatMap(([key, { fileId }]) => (key ? [[key, fileId]] : [])))
  const ignored = matches.flatMap(([key, { filename }]) => (key ? [] : [filename]))
  const count = Object.keys(icons).length
  if (!count) {
    toast.error('这些文件名都没有对应到图标名，请按图标 key 重命名后再导入')
    return {}
  }
  toast.success(`已导入 ${count} 个图标`)
  if (ignored.length) {
    const names = ignored.slice(0, 3).join('、') + (ignored.length > 3 ? '…' : '')
    toast.warning(`已忽略 ${ignored.length} 个未匹配的文件名：${names}`)
  }
  return icons
}

/**
 * Saves the icons as a new version of the theme, which the user still has to preview and apply. Pass the same `key` for
 * the same icons, so that a retry creates no second version.
 */
export const saveIconVersion = (theme: CustomTheme, icons: IconMap, key: string): Promise<SavedTheme> =>
  themeLibraryApi.createTheme({
    name: `${theme.name} · 新图标`,
    parentId: theme.id,
    requestKey: key.replaceAll('-', '').slice(0, KEY_LENGTH),
    spec: { ...theme.spec, icons },
  })

export const makeIconPackPrompt = (name: string): string =>
  `我想给自定义主题「${name}」换一套图标。请用云任务加载官方技能 theme-icon-pack，按我的风格描述生成 App 业务图标（可以整套 ${themeIconKeys.length} 个，也可以只换其中几个）；生成后告诉我产物在网盘「任务」分类里的位置，以及怎么在「设置 → 主题与排版 → 图标 → 整套导入」里导入并在应用前预览。`
