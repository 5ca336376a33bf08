import { toast } from 'sonner'
import type { SavedTheme } from './themeLibrary'
import { useThemeStore } from './themeStore'

/** Applies a theme of the user's library, with a way back. */
export function applyOwnTheme(theme: SavedTheme, userId: string): void {
  useThemeStore.getState().applyCustom({ ...theme, userId })
  toast.success('主题已应用', { action: { label: '撤销', onClick: () => useThemeStore.getState().undo() } })
}
