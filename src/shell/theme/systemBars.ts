import { Style } from '@capacitor/status-bar'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { BUILTIN_THEMES } from './builtinThemes'
import { useThemeStore } from './themeStore'

export interface SystemBars {
  background: string
  /** Needed on a light background. */
  darkIcons: boolean
}

/** While the launch screen is shown, the phone's system bars have the same background. */
export const LAUNCH_BARS: SystemBars = { background: '#F4F5F7', darkIcons: true }

/** Sets the colours of the phone's system bars. */
export async function applySystemBars(bars: SystemBars): Promise<void> {
  if (!isNativeApp()) return
  const { statusBar, systemAppearance } = nativePlugins
  if (getPlatformName() === 'android') {
    const isDone = await systemAppearance.apply(bars).then(
      () => true,
      () => false,
    )
    if (isDone) return
  }
  // In this plug-in, `Style.Light` means a light background with dark icons.
  await statusBar.setStyle({ style: bars.darkIcons ? Style.Light : Style.Dark }).catch(() => undefined)
  await statusBar.setBackgroundColor({ color: bars.background }).catch(() => undefined)
}

export function applySystemBarsFromTheme(): void {
  const { theme, custom } = useThemeStore.getState()
  const isLight = custom?.spec.mode ? custom.spec.mode === 'light' : theme === 'light'
  const ground = custom?.spec.colors.background ?? BUILTIN_THEMES.find(({ id }) => id === theme)?.colors[3]
  if (ground) void applySystemBars({ background: ground, darkIcons: isLight })
}
