import { useEffect, useRef } from 'react'
import { appLogger } from '@/core/log/appLogger'
import type { CustomTheme } from './applyThemeToDocument'
import { loadThemeAssetUrl, safeThemeAssetUrl } from './themeAssetCache'

type PictureVariable = '--theme-background' | '--theme-decoration'

/**
 * Shows one picture of the applied theme on the page. The theme's signed URLs are renewed whenever the user returns to
 * the app, but a picture that is already shown stays, because otherwise the page would flicker each time.
 */
export function usePagePicture(variable: PictureVariable, theme: CustomTheme | null, fileId?: string): void {
  const local = useRef<string | null>(null)
  const { id: themeId, userId } = theme ?? {}

  useEffect(
    () => () => {
      document.documentElement.style.removeProperty(variable)
      if (local.current) URL.revokeObjectURL(local.current)
      local.current = null
    },
    [variable, themeId, userId, fileId],
  )

  useEffect(() => {
    if (!theme || !fileId || local.current) return
    const asset = theme.assets.find((candidate) => candidate.fileId === fileId)
    if (!asset) {
      appLogger.warn('[theme] 主题声明的图片没有下发签名地址，无法应用', { themeId: theme.id, variable, fileId })
      return
    }
    let isStopped = false
    void loadThemeAssetUrl(theme.userId, asset).then((loaded) => {
      if (isStopped) {
        if (loaded) URL.revokeObjectURL(loaded)
        return
      }
      local.current = loaded
      const url = loaded ?? safeThemeAssetUrl(asset)
      if (url) document.documentElement.style.setProperty(variable, `url("${url}")`)
    })
    return () => {
      isStopped = true
    }
  }, [variable, theme, fileId])
}
