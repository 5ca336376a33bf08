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

/** The applied theme's own pictures in place of the app's drawings. */
export function CustomThemeIconLoader({ userId, enabled }: { userId?: string; enabled: boolean }) {
  const custom = useThemeStore((store) => store.custom)
  const own = enabled && userId && custom?.userId === userId ? custom : null
  const icons = own && JSON.stringify([userId, own.id, own.spec.icons])

  // Another theme, other icons or no user: the old pictures go at once.
  useEffect(() => () => showIcons({}), [icons])

  useEffect(() => {
    // New signatures are no new pictures; only what failed before is worth another try.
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
