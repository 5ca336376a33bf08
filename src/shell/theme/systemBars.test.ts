import { nativePlugins } from '@/core/platform/nativePlugins'
import * as platform from '@/core/platform/platform'
import { applySystemBarsFromTheme } from './systemBars'
import { useThemeStore } from './themeStore'

const own = { spec: { mode: 'light', colors: { background: '#fbf5ea' } } }

test.each([
  ['a light custom theme', { theme: 'dark', custom: own }, 'android', { background: '#fbf5ea', darkIcons: true }],
  ['a dark palette', { theme: 'purple', custom: null }, 'android', { background: '#111019', darkIcons: false }],
  ['the light palette', { theme: 'light', custom: null }, 'ios', { background: '#F4F5F7', darkIcons: true }],
])('the system bars match %s', async (_, look, system, bars) => {
  vi.spyOn(platform, 'isNativeApp').mockReturnValue(true)
  vi.spyOn(platform, 'getPlatformName').mockReturnValue(system as 'android')
  const done = () => vi.fn().mockResolvedValue(undefined)
  const [apply, style, ground] = [done(), done(), done()]
  Object.assign(nativePlugins, {
    systemAppearance: { apply },
    statusBar: { setStyle: style, setBackgroundColor: ground },
  })
  useThemeStore.setState(look as object)
  applySystemBarsFromTheme()
  if (system === 'android') {
    expect(apply).toHaveBeenLastCalledWith(bars)
    // If the Android plug-in fails, the general status bar plug-in is used.
    apply.mockRejectedValue(new Error('not implemented'))
    await Promise.resolve()
    expect(style).not.toHaveBeenCalled()
    applySystemBarsFromTheme()
  }
  await vi.waitFor(() => expect(ground).toHaveBeenCalledWith({ color: bars.background }))
  expect(style).toHaveBeenCalledWith({ style: bars.darkIcons ? 'LIGHT' : 'DARK' })
  vi.restoreAllMocks()
})
