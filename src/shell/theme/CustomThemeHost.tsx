import { useEffect } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { THEME_LIBRARY_EVENT } from '@/shell/theme/appearanceBus'
import { CustomThemeIconLoader } from './CustomThemeIconLoader'
import { clearThemeAssetCache } from './themeAssetCache'
import { themeLibraryApi } from './themeLibrary'
import { useThemeStore } from './themeStore'
import { usePagePicture } from './usePagePicture'

interface AccountProps {
  userId?: string
  isLoading: boolean
}

/** Removes a custom theme that belongs to another account, keeps the user's own up to date, and loads its pictures. */
export function CustomThemeHost({ userId, isLoading }: AccountProps) {
  const isRestored = useThemeStore((store) => store._hasHydrated)
  const custom = useThemeStore((store) => store.custom)
  const isSettled = isRestored && !isLoading

  useEffect(() => {
    if (!isSettled) return
    useThemeStore.setState({ _accountId: userId ?? null })
    if (!custom || custom.userId === userId) return
    clearThemeAssetCache(custom.userId)
    useThemeStore.getState().clearCustom(false)
  }, [isSettled, userId, custom])

  const own = custom && custom.userId === userId ? custom : null
  const ownId = own?.id
  useEffect(() => (ownId && userId ? keepFresh(ownId, userId) : undefined), [ownId, userId])
  usePagePicture('--theme-background', own, own?.spec.backgroundFileId)
  usePagePicture('--theme-decoration', own, own?.spec.decorationFileId)
  return <CustomThemeIconLoader userId={userId} enabled={isRestored} />
}

/**
 * Loads the theme again whenever the user returns to the app: signed URLs expire, and the background may still have
 * been generating when the theme was applied.
 */
function keepFresh(id: string, userId: string): () => void {
  let isStopped = false
  const applied = () => {
    const { custom } = useThemeStore.getState()
    return !isStopped && custom?.id === id && custom.userId === userId ? custom : null
  }
  const refresh = async () => {
    try {
      const fresh = await themeLibraryApi.getTheme(id)
      const theme = applied()
      if (!theme) return
      const wasMade = theme.imageStatus === 'generating' && fresh.imageStatus !== 'generating'
      const { name, assets, imageStatus } = fresh
      if (!wasMade && theme.name === name && JSON.stringify(theme.assets) === JSON.stringify(assets)) return
      const spec = wasMade ? { ...fresh.spec, glass: theme.spec.glass } : theme.spec
      useThemeStore.setState({ custom: { ...theme, name, assets, imageStatus, spec } })
    } catch (failure) {
      if (isNotFound(failure) && applied()) useThemeStore.getState().clearCustom(false)
    }
  }
  const listen = () => void refresh()
  const events = ['focus', 'online', THEME_LIBRARY_EVENT]
  events.forEach((event) => window.addEventListener(event, listen))
  listen()
  return () => {
    isStopped = true
    events.forEach((event) => window.removeEventListener(event, listen))
  }
}
