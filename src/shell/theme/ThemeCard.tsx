import { Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'
import { Button } from '@/ui/form/Button'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { applyOwnTheme } from './applyOwnTheme'
import { themeLibraryApi, type SavedTheme } from './themeLibrary'
import { ThemePreviewSheet } from './ThemePreviewSheet'
import { useThemeStore } from './themeStore'

interface ThemeCardProps {
  themeId: string
  /** Shown until the theme's name is loaded. */
  title?: string
  /** The theme, if the caller already has it. Otherwise the card loads it. */
  initial?: SavedTheme
  /** Opens the preview at once. */
  autoPreview?: boolean
  allowDelete?: boolean
}

interface Loaded {
  of: string
  theme?: SavedTheme
  message?: string
}

const SWATCHES = ['background', 'card', 'primary', 'accent'] as const

/** A theme of the library, with buttons to preview, apply and delete it. */
export function ThemeCard({ themeId, title = '我的主题', initial, autoPreview = false, allowDelete }: ThemeCardProps) {
  const userId = useThemeStore((store) => store._accountId)
  const isCurrent = useThemeStore(({ custom }) => custom?.id === themeId)
  const source = JSON.stringify([themeId, userId, initial])
  const [loaded, setLoaded] = useState<Loaded>({ of: source, theme: initial })
  if (loaded.of !== source) setLoaded({ of: source, theme: initial })
  const [isPreviewing, setIsPreviewing] = useState(autoPreview)
  const [wasAutoPreview, setWasAutoPreview] = useState(autoPreview)
  if (wasAutoPreview !== autoPreview) {
    setWasAutoPreview(autoPreview)
    if (autoPreview) setIsPreviewing(true)
  }
  const [deletion, setDeletion] = useState<'asking' | 'running'>()

  const needsLoading = !initial && userId !== null
  useEffect(() => {
    if (!needsLoading) return
    const controller = new AbortController()
    const take = (result: Omit<Loaded, 'of'>) => {
      if (!controller.signal.aborted) setLoaded({ of: source, ...result })
    }
    themeLibraryApi.getTheme(themeId, controller.signal).then(
      (theme) => take({ theme }),
      () => take({ message: '主题暂不可用，可能已删除或当前离线。' }),
    )
    return () => controller.abort()
  }, [themeId, needsLoading, source])

  const { theme, message } = loaded
  const apply = () => {
    if (!theme || !userId) return
    applyOwnTheme(theme, userId)
    setIsPreviewing(false)
  }
  const remove = async () => {
    if (!theme || deletion === 'running') return
    setDeletion('running')
    try {
      await themeLibraryApi.deleteTheme(theme.id)
      const { custom, clearCustom } = useThemeStore.getState()
      if (custom?.id === theme.id) clearCustom(false)
      setLoaded({ of: source, message: '主题已删除' })
      setIsPreviewing(false)
    } catch (failure) {
      toast.error(messageOf(failure, '删除失败，请重试'))
    }
    setDeletion(undefined)
  }

  return (
    <Surface className="flex flex-col gap-3 rounded-card p-4 text-sm">
      <div className="flex min-h-9 items-center gap-2">
        <h3 className="min-w-0 flex-1 truncate text-base font-semibold">{theme?.name ?? title}</h3>
        {isCurrent && <span className="shrink-0 text-xs text-primary">当前使用</span>}
        {allowDelete && theme && (
          <HeaderIconButton ariaLabel="删除主题" onClick={() => setDeletion('asking')}>
            <Trash2 />
          </HeaderIconButton>
        )}
      </div>
      {message || !theme ? (
        <p role="status" className="text-muted-foreground">
          {message ?? '正在加载主题…'}
        </p>
      ) : (
        <>
          {theme.description && <p className="text-muted-foreground">{theme.description}</p>}
          <div role="img" aria-label="主题配色" className="flex h-7 overflow-hidden rounded-inner border border-border">
            {SWATCHES.map((key) => (
              <span key={key} className="flex-1" style={{ background: theme.spec.colors[key] }} />
            ))}
          </div>
          {theme.warning && <p role="status">{theme.warning}</p>}
          {theme.imageStatus === 'generating' && (
            <p className="text-muted-foreground">背景生成尚未完成，可稍后重新打开；配色已保存。</p>
          )}
          <div className="grid grid-cols-2 gap-2">
            <Button variant="outline" onClick={() => setIsPreviewing(true)}>
              预览
            </Button>
            <Button variant="secondary" onClick={apply}>
              应用
            </Button>
          </div>
        </>
      )}
      {theme && userId && (
        <ThemePreviewSheet
          key={theme.id}
          theme={theme}
          userId={userId}
          open={isPreviewing}
          onOpenChange={setIsPreviewing}
          onApply={apply}
          onChanged={(renamed) => setLoaded({ of: source, theme: renamed })}
        />
      )}
      {allowDelete && theme && (
        <DeleteConfirmDialog
          open={deletion !== undefined}
          onOpenChange={(open) => {
            if (!open && deletion !== 'running') setDeletion(undefined)
          }}
          onConfirm={() => void remove()}
          isDeleting={deletion === 'running'}
          title={`永久删除「${theme.name}」？`}
          description="删除后，使用这套主题的设备会在同步时恢复内置主题。"
        />
      )}
    </Surface>
  )
}
