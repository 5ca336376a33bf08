import { paintCustomTheme } from '@/shell/theme/applyThemeToDocument'
import { isBuiltinThemeId } from '@/shell/theme/builtinThemes'
import { attempt, readStored } from './readStored'

const { dataset } = document.documentElement

attempt(
  () => {
    const { theme, glass } = readStored('velmorine-theme')
    if (isBuiltinThemeId(theme)) dataset.theme = theme
    dataset.glass = glass === false ? 'off' : 'on'
  },
  () => (dataset.glass = 'on'),
)

// Another account may have left its custom theme on this device. Only the theme of the signed-in user is shown.
attempt(() => {
  const { custom } = readStored('velmorine-theme') as { custom?: { id: string; userId: string; spec: unknown } }
  const session = JSON.parse(localStorage.getItem('auth_session') ?? 'null') as { user?: { id?: string } } | null
  const userId = session?.user?.id
  if (custom && userId && custom.userId === userId) paintCustomTheme(custom.id, custom.spec)
})
