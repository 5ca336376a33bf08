import { useEffect } from 'react'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { useThemeIconStore } from '@/ui/icons/iconStore'
import type { CustomTheme } from './applyThemeToDocument'
import { clearThemeAssetCache, loadThemeAssetUrl, loadThemeIconUrls, safeThemeAssetUrl } from './themeAssetCache'
import { THEME_LIBRARY_EVENT, themeLibraryApi } from './themeLibrary'
import { useThemeStore } from './themeStore'

interface AccountProps {
  userId?: string
  isLoading: boolean
}

/** Binds the user's own theme to its account, keeps it fresh, and brings its pictures. */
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

  const ownId = custom && custom.userId === userId ? custom.id : undefined
  useEffect(() => (ownId && userId ? keepFresh(ownId, userId) : undefined), [ownId, userId])
  useEffect(() => (custom ? showPictures(custom) : undefined), [custom])
  useThemeIcons(userId, isRestored ? custom : null)
  return null
}

/** Signed addresses run out, and a background may still have been in the making when the theme was applied. */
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
      if (!wasMade && JSON.stringify(theme.assets) === JSON.stringify(fresh.assets)) return
      const spec = wasMade ? { ...fresh.spec, glass: theme.spec.glass } : theme.spec
      useThemeStore.setState({ custom: { ...theme, assets: fresh.assets, imageStatus: fresh.imageStatus, spec } })
    } catch (failure) {
      const isDeleted = failure instanceof ApiError && failure.status === 404
      if (isDeleted && applied()) useThemeStore.getState().clearCustom(false)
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

/** The background behind every page, and the drawing in its corner. */
function showPictures({ id, userId, spec, assets }: CustomTheme): () => void {
  const { style } = document.documentElement
  const made: string[] = []
  let isStopped = false
  const show = async (fileId: string | null | undefined, variable: string) => {
    if (!fileId) return
    const asset = assets.find((candidate) => candidate.fileId === fileId)
    if (!asset) {
      appLogger.warn('[theme] 主题声明的图片没有下发签名地址，无法应用', { themeId: id, variable, fileId })
      return
    }
    const local = await loadThemeAssetUrl(userId, asset)
    if (isStopped) {
      if (local) URL.revokeObjectURL(local)
      return
    }
    if (local) made.push(local)
    const url = local ?? safeThemeAssetUrl(asset)
    if (url) style.setProperty(variable, `url("${url}")`)
  }
  void show(spec.backgroundFileId, '--theme-background')
  void show(spec.decorationFileId, '--theme-decoration')
  return () => {
    isStopped = true
    made.forEach((url) => URL.revokeObjectURL(url))
    style.removeProperty('--theme-background')
    style.removeProperty('--theme-decoration')
  }
}

/** The applied theme's own pictures in place of the app's drawings. */
function useThemeIcons(userId: string | undefined, custom: CustomTheme | null): void {
  const own = custom && custom.userId === userId ? custom : null
  const key = own && JSON.stringify([userId, own.id, own.spec.icons, own.assets])
  useEffect(() => {
    const { custom: theme } = useThemeStore.getState()
    if (!key || !theme || !userId) return
    let isStopped = false
    let made: string[] = []
    void loadThemeIconUrls(userId, theme).then((icons) => {
      made = Object.values(icons)
      if (isStopped) made.forEach((url) => URL.revokeObjectURL(url))
      else useThemeIconStore.getState().setIcons(icons)
    })
    return () => {
      isStopped = true
      useThemeIconStore.getState().clear()
      made.forEach((url) => URL.revokeObjectURL(url))
    }
  }, [key, userId])
}
