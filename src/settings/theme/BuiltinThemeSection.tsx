import { Check, Layers } from 'lucide-react'
import { useRef, useState } from 'react'
import { BUILTIN_THEMES, type BuiltinThemeId } from '@/shell/theme/builtinThemes'
import { ThemeAppearanceMock } from '@/shell/theme/ThemeAppearanceMock'
import { ThemePreview } from '@/shell/theme/ThemePreview'
import { useThemeStore } from '@/shell/theme/themeStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { useKeptFocus } from '@/ui/form/useKeptFocus'
import { Surface } from '@/ui/overlays/Surface'

/** The built-in themes, which can be previewed before they are applied. */
export function BuiltinThemeSection() {
  const { theme, custom, glass, setTheme, setGlass } = useThemeStore()
  const [previewed, setPreviewed] = useState<BuiltinThemeId>()
  const shownId = previewed ?? theme
  const shownCustom = previewed ? null : custom
  const shownGlass = custom ? custom.spec.glass : glass
  const isCurrent = shownCustom !== null || (!custom && shownId === theme)
  const title = shownCustom?.name ?? BUILTIN_THEMES.find(({ id }) => id === shownId)!.name
  const choice = useRef<HTMLDivElement>(null)
  useKeptFocus(choice, '[aria-pressed="true"]')
  const apply = () => {
    setTheme(shownId)
    setPreviewed(undefined)
  }

  return (
    <div className="@container">
      <div className="grid items-start gap-section @min-[680px]:grid-cols-2">
        <div className="flex flex-col gap-3">
          <h2 className="flex items-center gap-2 text-lg font-semibold">
            {title}
            <span aria-live="polite" className="rounded-full bg-primary-soft px-2 text-2xs font-normal text-primary">
              {isCurrent ? '当前使用' : '预览中'}
            </span>
          </h2>
          {shownCustom ? (
            // The preview needs no background of its own, because the page behind it already uses this theme.
            <ThemePreview theme={shownCustom} userId={shownCustom.userId} className="bg-transparent" />
          ) : (
            <ThemeAppearanceMock name={title} palette={{ id: shownId, glass: shownGlass }} />
          )}
        </div>

        <div ref={choice} className="flex flex-col gap-4">
          <div>
            <h2 className="text-lg font-semibold">内置主题</h2>
            <p className="text-sm text-muted-foreground">点选色卡预览，喜欢再应用。</p>
          </div>
          <div role="group" aria-label="内置主题" className="grid grid-cols-4 gap-3">
            {BUILTIN_THEMES.map(({ id, name }) => {
              const isPressed = !shownCustom && id === shownId
              return (
                <button
                  key={id}
                  type="button"
                  aria-pressed={isPressed}
                  onClick={() => setPreviewed(id)}
                  className={cn(
                    'grid justify-items-center gap-1.5 rounded-inner py-1 text-xs',
                    isPressed && 'font-semibold',
                  )}
                >
                  <span className={cn('rounded-inner', isPressed && 'outline-2 outline-offset-2 outline-primary')}>
                    <span
                      data-palette-preview={id}
                      className="flex size-11 items-center justify-center gap-1 rounded-inner border border-border bg-background"
                    >
                      <i className="size-2 rounded-full bg-primary" />
                      <i className="size-2 rounded-full bg-action" />
                      <i className="size-2 rounded-full bg-card ring-1 ring-border" />
                    </span>
                  </span>
                  {name}
                </button>
              )
            })}
          </div>
          <div className="flex gap-2">
            <Button
              size="lg"
              className="flex-1"
              variant={isCurrent ? 'secondary' : 'default'}
              disabled={isCurrent}
              onClick={apply}
            >
              {isCurrent && <Check size={16} aria-hidden="true" />}
              {isCurrent ? '正在使用' : '应用主题'}
            </Button>
            {previewed && !isCurrent && (
              <Button size="lg" variant="outline" onClick={() => setPreviewed(undefined)}>
                取消
              </Button>
            )}
          </div>
          <Surface className="flex items-center gap-3 rounded-card p-4">
            <Layers size={20} aria-hidden="true" />
            <p className="flex-1 text-sm">
              <b className="block font-semibold">玻璃效果</b>
              <span className="text-xs text-muted-foreground">用于浮层和顶底栏高光</span>
            </p>
            <Switch aria-label="玻璃效果" checked={shownGlass} onCheckedChange={setGlass} />
          </Surface>
        </div>
      </div>
    </div>
  )
}
