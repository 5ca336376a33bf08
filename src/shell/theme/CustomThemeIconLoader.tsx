import { useEffect } from 'react'
import { useThemeIconStore, type ThemeIcons } from '@/ui/icons/iconStore'
import { loadThemeIconUrls } from './themeAssetCache'
import { useThemeStore } from './themeStore'

function showIcons(icons: ThemeIcons): void {
  const { icons: old, setIcons } = useThemeIconStore.getState()
  setIcons(icons)
  Object.values(old).forEach((url) => URL.revokeObjectURL(url))
}

const hasAll = (wanted: object): boolean => {
  const { icons } = useThemeIconStore.getState()
  return Object.keys(wanted).every((key) => key in icons)
}

/** Replaces the app's icons with the pictures of the applied theme. */
export function CustomThemeIconLoader({ userId, enabled }: { userId?: string; enabled: boolean }) {
  const custom = useThemeStore((store) => store.custom)
  const own = enabled && userId && custom?.userId === userId ? custom : null
  const icons = own && JSON.stringify([userId, own.id, own.spec.icons])

  // Removes the old pictures at once when the theme, its icons or the user change.
  useEffect(() => () => showIcons({}), [icons])

  useEffect(() => {
    // The theme also changes when its signed URLs are renewed. The pictures are then only loaded again if some are
    // missing.
    if (!own || hasAll(own.spec.icons ?? {})) return
    let isStopped = false
    void loadThemeIconUrls(own.userId, own).then((loaded) => {
      if (isStopped) Object.values(loaded).forEach((url) => URL.revokeObjectURL(url))
      else showIcons(loaded)
    })
    return () => {
      isStopped = true
    }
  }, [own])
  return null
}
