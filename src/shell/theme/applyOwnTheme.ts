import { toast } from 'sonner'
import type { SavedTheme } from './themeLibrary'
import { useThemeStore } from './themeStore'

/** Applies a theme of the user's library, and offers to undo that. */
export function applyOwnTheme(theme: SavedTheme, userId: string): void {
  useThemeStore.getState().applyCustom({ ...theme, userId })
  toast.success('主题已应用', { action: { label: '撤销', onClick: () => useThemeStore.getState().undo() } })
}
