import { Check, Pencil, X } from 'lucide-react'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { useBusy } from '@/ui/form/useBusy'
import { Sheet, SheetContent, SheetTitle } from '@/ui/overlays/Sheet'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { applyOwnTheme } from './applyOwnTheme'
import { themeLibraryApi, type SavedTheme } from './themeLibrary'
import { ThemePreview } from './ThemePreview'
import { useThemeStore } from './themeStore'

interface ThemePreviewSheetProps {
  theme: SavedTheme
  userId: string
  open: boolean
  onOpenChange: (open: boolean) => void
  onApply: () => void
  /** Called after the theme was renamed. */
  onChanged: (theme: SavedTheme) => void
}

const SHEET = 'max-h-[85dvh] gap-0 pb-safe-bottom'

/** Shows a theme before it is applied, and lets the user rename it. */
export function ThemePreviewSheet(props: ThemePreviewSheetProps) {
  const { theme, userId, open, onOpenChange, onApply, onChanged } = props
  const { isBusy: isSaving, run } = useBusy()
  /** The new name while the user is typing it, otherwise undefined. */
  const [draft, setDraft] = useState<string>()
  // While the user is typing a name, Escape only cancels the renaming. The sheet stays open.
  const escape = (event: KeyboardEvent) => {
    if (draft === undefined) return
    event.preventDefault()
    if (!event.isComposing && !isSaving) setDraft(undefined)
  }
  return (
    <Sheet open={open} onOpenChange={(next) => isSaving || onOpenChange(next)}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        aria-describedby={undefined}
        onEscapeKeyDown={escape}
        className={SHEET}
      >
        <NameHeader {...{ theme, draft, setDraft, isSaving, run, onChanged }} />
        <div className="min-h-0 flex-1 overflow-y-auto border-y border-border">
          <ThemePreview theme={theme} userId={userId} className="min-h-full p-4" />
        </div>
        <div className="p-4">
          <Button size="lg" className="w-full" disabled={isSaving} onClick={onApply}>
            应用主题
          </Button>
        </div>
      </SheetContent>
    </Sheet>
  )
}

interface NameHeaderProps extends Pick<ThemePreviewSheetProps, 'theme' | 'onChanged'> {
  draft: string | undefined
  setDraft: (draft: string | undefined) => void
  isSaving: boolean
  run: ReturnType<typeof useBusy>['run']
}

const Bar = ({ children }: { children: ReactNode }) => (
  <div data-sheet-grip className="flex min-h-14 items-center gap-2 px-4 py-2">
    {children}
  </div>
)

function NameHeader({ theme: { id, name }, draft, setDraft, isSaving, run, onChanged }: NameHeaderProps) {
  const cancel = () => setDraft(undefined)

  const save = async () => {
    const next = draft?.trim()
    if (!next) return
    if (next === name) {
      cancel()
      return
    }
    await run(async () => {
      onChanged(await themeLibraryApi.renameTheme(id, next))
      toast('名称已保存')
      cancel()
    }, '重命名失败，请重试')
  }

  if (draft === undefined)
    return (
      <Bar>
        <SheetTitle className="min-w-0 flex-1 truncate">{name}</SheetTitle>
        <HeaderIconButton ariaLabel="重命名主题" onClick={() => setDraft(name)}>
          <Pencil />
        </HeaderIconButton>
      </Bar>
    )
  return (
    <Bar>
      <SheetTitle className="sr-only">{name}</SheetTitle>
      <Input
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has just asked to write here
        autoFocus
        aria-label="主题名称"
        maxLength={60}
        disabled={isSaving}
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter') void save()
        }}
      />
      <HeaderIconButton ariaLabel="保存名称" disabled={isSaving || !draft.trim()} onClick={() => void save()}>
        <Check />
      </HeaderIconButton>
      <HeaderIconButton ariaLabel="取消重命名" disabled={isSaving} onClick={cancel}>
        <X />
      </HeaderIconButton>
    </Bar>
  )
}

/** The preview sheet for a theme of which only the id is known, for example from a link. */
export function ThemePreviewLoader({ themeId, onClose }: { themeId: string; onClose: () => void }) {
  const userId = useThemeStore((store) => store._accountId)
  const [theme, setTheme] = useState<SavedTheme>()
  const giveUp = useEffectEvent((reason: string) => {
    toast.error(reason)
    onClose()
  })

  useEffect(() => {
    if (!userId) {
      giveUp('请先登录后预览主题')
      return
    }
    const controller = new AbortController()
    themeLibraryApi.getTheme(themeId, controller.signal).then(setTheme, () => {
      if (!controller.signal.aborted) giveUp('主题暂不可用，可能已删除或当前离线')
    })
    return () => controller.abort()
  }, [themeId, userId])

  const close = (open: boolean) => {
    if (!open) onClose()
  }
  if (!userId) return null
  if (theme)
    return (
      <ThemePreviewSheet
        open
        theme={theme}
        userId={userId}
        onOpenChange={close}
        onChanged={setTheme}
        onApply={() => {
          applyOwnTheme(theme, userId)
          onClose()
        }}
      />
    )
  return (
    <Sheet open onOpenChange={close}>
      <SheetContent side="bottom" showCloseButton={false} aria-describedby={undefined} className={SHEET}>
        <Bar>
          <SheetTitle>主题预览</SheetTitle>
        </Bar>
        <p role="status" className="px-4 pb-10 text-sm text-muted-foreground">
          正在加载主题…
        </p>
      </SheetContent>
    </Sheet>
  )
}
