/*
 * Carries the stored theme choices from their stores to the document. ThemeHost handles the app's
 * theme and wraps the pages, while MarkdownThemeApplier does the same for Markdown and draws
 * nothing. Both wait until their store has been restored, then apply the choice again whenever it
 * changes.
 */
import { useEffect, type ReactNode } from 'react'
import { useAuth } from '@/auth/useAuth'
import { isNativeApp } from '@/core/platform/platform'
import { applyThemeToDocument } from '@/shell/theme/applyThemeToDocument'
import { CustomThemeHost } from '@/shell/theme/CustomThemeHost'
import { applyMarkdownTheme, useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { applySystemBars, applySystemBarsFromTheme, LAUNCH_BARS } from '@/shell/theme/systemBars'
import { useThemeStore } from '@/shell/theme/themeStore'

/** Applies the chosen theme to the page, and to the system bars of a phone. */
export function ThemeHost({ children }: { children: ReactNode }) {
  const { user, isLoading } = useAuth()
  const { theme, glass, custom, _hasHydrated: isRestored } = useThemeStore()

  useEffect(() => {
    // Until then the store holds its initial values, and applying them could briefly show a theme
    // that the user did not choose.
    if (!isRestored) return
    applyThemeToDocument(custom, theme, glass)
    if (!isNativeApp()) return
    // The mere presence of the attribute counts, even without a value. During the launch the bars
    // keep the launch colours instead of the theme's.
    const isLaunching = document.documentElement.dataset.appLaunch !== undefined
    if (isLaunching) void applySystemBars(LAUNCH_BARS)
    else applySystemBarsFromTheme()
  }, [isRestored, theme, glass, custom])

  return (
    <>
      <CustomThemeHost userId={user?.id} isLoading={isLoading} />
      {children}
    </>
  )
}

export function MarkdownThemeApplier() {
  const { mdTheme, _hasHydrated: isRestored } = useMarkdownThemeStore()
  useEffect(() => {
    if (isRestored) applyMarkdownTheme(mdTheme)
  }, [isRestored, mdTheme])
  return null
}
