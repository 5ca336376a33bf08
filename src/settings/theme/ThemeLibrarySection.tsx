import { useState } from 'react'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ThemeCard } from '@/shell/theme/ThemeCard'
import { makeThemePrompt, themeLibraryApi, type SavedTheme } from '@/shell/theme/themeLibrary'
import { useThemeStore } from '@/shell/theme/themeStore'
import { Button } from '@/ui/form/Button'
import { VelmorineTheme } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'

/** The user's own themes from all devices. Opens the preview of the theme `wantedId`. */
export function ThemeLibrarySection({ wantedId }: { wantedId: string | null }) {
  const userId = useThemeStore((store) => store._accountId)
  const hasCustom = useThemeStore((store) => store.custom !== null)
  const hasPrevious = useThemeStore((store) => store.previous !== null)

  const library = useLocalFirstQuery({
    key: ['themes', 'list', { userId }],
    schema: 1,
    enabled: userId !== null,
    fetcher: async () => ({ userId, themes: await themeLibraryApi.listThemes() }),
  })
  const themes = library.data?.userId === userId ? library.data.themes : []
  // Offline and without a cached copy, the query has neither data nor an error. This also counts as unreachable.
  const isUnreachable = library.error !== null || (userId !== null && !library.data && !library.isInitialLoading)
  const isLoading = userId !== null && !library.data && !isUnreachable

  const isListed = themes.some(({ id }) => id === wantedId)
  const [listedId, setListedId] = useState<string>()
  if (isListed && wantedId && listedId !== wantedId) setListedId(wantedId)
  const cards: { id: string; initial?: SavedTheme }[] = themes.map((theme) => ({ id: theme.id, initial: theme }))
  // A link may open a new theme that is not in the list yet, so a card is added for it. If the theme was in the
  // list before, it has been deleted since, and gets no card.
  if (!isLoading && wantedId && !isListed && listedId !== wantedId) cards.push({ id: wantedId })
  const isEmpty = !isLoading && !isUnreachable && !cards.length
  return (
    <section className="flex flex-col gap-4">
      <div className="flex items-center gap-3">
        <div className="flex-1">
          <h2 className="text-lg font-semibold">我的主题</h2>
          <p className="text-sm text-muted-foreground">随账号同步</p>
        </div>
        <Button onClick={() => launchAssistantPrompt(makeThemePrompt())}>对话制作</Button>
      </div>
      {(hasCustom || hasPrevious) && (
        <div className="flex flex-wrap gap-2">
          {hasCustom && (
            <Button variant="outline" onClick={() => useThemeStore.getState().clearCustom()}>
              恢复内置主题
            </Button>
          )}
          {hasPrevious && (
            <Button variant="outline" onClick={() => useThemeStore.getState().undo()}>
              撤销本次应用
            </Button>
          )}
        </div>
      )}
      {isUnreachable && (
        <div role="status" className="flex flex-wrap items-center gap-3 rounded-card bg-warning-soft p-4 text-sm">
          <span className="min-w-48 flex-1">暂时无法同步主题库，请联网后重试。已缓存及应用的主题仍可使用。</span>
          <Button variant="outline" onClick={() => void library.refresh({ force: true })}>
            重试同步
          </Button>
        </div>
      )}
      {isLoading && (
        <p role="status" className="text-sm text-muted-foreground">
          正在同步主题库…
        </p>
      )}
      {isEmpty && (
        <Surface className="rounded-card">
          <EmptyState
            icon={VelmorineTheme}
            title="还没有自制主题"
            hint="试着告诉助理：「做一个奶油色、带猫咪背景的主题。」"
          />
        </Surface>
      )}
      <div className="grid grid-cols-1 gap-stack tablet:grid-cols-2">
        {cards.map(({ id, initial }) => (
          <ThemeCard key={id} themeId={id} initial={initial} allowDelete autoPreview={id === wantedId} />
        ))}
      </div>
    </section>
  )
}
