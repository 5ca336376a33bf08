import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { BUILTIN_THEMES } from '@/shell/theme/builtinThemes'
import { useThemeStore } from '@/shell/theme/themeStore'
import { VelmorineNote } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'

/** An example of a jotting, in the colours of the theme that the user has just chosen. */
export function ThemePreviewCard() {
  const draft = useOnboardingStore((store) => store.userPreferences.themeDraft)
  const { custom, theme } = useThemeStore()
  const nameOf = (id: string) => BUILTIN_THEMES.find((palette) => palette.id === id)?.name
  const name = draft ? nameOf(draft) : custom?.name || nameOf(theme)
  return (
    <Surface as="section" aria-label={`${name}主题预览`} className="flex gap-3 rounded-card p-card desktop:p-6">
      <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
        <VelmorineNote className="size-6" />
      </span>
      <div className="min-w-0">
        <p className="text-xs text-muted-foreground">随记 · {name}</p>
        <p className="mt-0.5 font-serif text-base">把今天的好天气记下来。</p>
      </div>
    </Surface>
  )
}
