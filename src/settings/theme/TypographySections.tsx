import type { ReactNode } from 'react'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { FONT_SCALE_OPTIONS, fontScaleOption, useFontScaleStore } from '@/shell/theme/fontScale'
import { MARKDOWN_THEMES, useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { useThemeStore } from '@/shell/theme/themeStore'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

const ROOT_SIZE_PX = 16

/** The font size of the whole app. Stored on this device, and applied at once. */
export function FontScaleSection() {
  const { fontScale, setFontScale } = useFontScaleStore()
  const chosen = fontScaleOption(fontScale)
  return (
    <section id="font-scale" aria-label="字体大小" className="flex flex-col gap-3">
      <Heading title="字体大小" text="正文、聊天、表单与列表一起缩放，选中即生效并保存在本机。" />
      <ChoiceRow label="字体大小档位" columns="grid-cols-4">
        {FONT_SCALE_OPTIONS.map(({ id, label, scale }) => (
          <Choice key={id} group="font-scale" isChosen={id === chosen.id} onChoose={() => setFontScale(id)}>
            <span aria-hidden="true" className="leading-none" style={{ fontSize: `${scale}rem` }}>
              Aa
            </span>
            <span className="text-xs">{label}</span>
          </Choice>
        ))}
      </ChoiceRow>
      <p className="text-sm text-muted-foreground">{chosen.description}</p>
      <Surface role="group" aria-label="字号预览" className="flex flex-col gap-2 rounded-card p-4">
        <p className="text-xs text-muted-foreground">
          预览 · 当前 {chosen.label}（根字号 {Math.round(ROOT_SIZE_PX * chosen.scale)}px）
        </p>
        <p className="text-lg font-semibold">今天也留一点时间给自己</p>
        <p>
          慢一点，留意那些平时会错过的细节。字号会同时作用于正文、聊天、表单和列表，
          排版间距按比例缩放；画布、二维码与位图保持原尺寸。
        </p>
        <p className="text-xs text-muted-foreground">辅助说明文字：这里展示更小的说明层级。</p>
      </Surface>
    </section>
  )
}

const SAMPLE = `# 给日常留一点光

## 今日要点

慢一点，留意那些平时会错过的细节。

- **午后散步**，顺路买一束花
- 睡前写下今天的一件开心事

> 普通的日子，也值得留一点笔墨。`

/** The style in which long texts are displayed. Stored with the account. */
export function MarkdownTemplateSection() {
  const current = useMarkdownThemeStore((store) => store.mdTheme)
  const chosen = MARKDOWN_THEMES.find(({ id }) => id === current) ?? MARKDOWN_THEMES[0]!
  return (
    <section aria-label="阅读排版" className="flex flex-col gap-3">
      <Heading title="Markdown 模板" text="用于聊天、日记等正文，选中即生效。" />
      <ChoiceRow label="Markdown 模板" columns="grid-cols-5">
        {MARKDOWN_THEMES.map(({ id, name }) => (
          <Choice
            key={id}
            group="markdown-theme"
            isChosen={id === chosen.id}
            onChoose={() => useThemeStore.getState().setMarkdown(id)}
          >
            <span className="text-sm">{name}</span>
          </Choice>
        ))}
      </ChoiceRow>
      <p className="text-sm text-muted-foreground">{chosen.description}</p>
      <Surface role="group" aria-label="排版预览" data-md-theme={chosen.id} className="rounded-card p-4">
        <p className="mb-3 text-xs text-muted-foreground">排版预览</p>
        <MarkdownRenderer content={SAMPLE} />
      </Surface>
    </section>
  )
}

const Heading = ({ title, text }: { title: string; text: string }) => (
  <div>
    <h2 className="text-lg font-semibold">{title}</h2>
    <p className="text-sm text-muted-foreground">{text}</p>
  </div>
)

const ChoiceRow = ({ label, columns, children }: { label: string; columns: string; children: ReactNode }) => (
  <div role="radiogroup" aria-label={label} className={cn('grid gap-2', columns)}>
    {children}
  </div>
)

interface ChoiceProps {
  /** The name of the radio group, within which the arrow keys change the selection. */
  group: string
  isChosen: boolean
  onChoose: () => void
  children: ReactNode
}

const Choice = ({ group, isChosen, onChoose, children }: ChoiceProps) => (
  <label
    className={cn(
      'relative grid min-h-14 cursor-pointer place-items-center content-center gap-1 rounded-inner border text-center has-focus-visible:outline-2 has-focus-visible:outline-ring',
      isChosen ? 'border-primary-line bg-primary-soft font-semibold' : 'border-border hover:bg-fill',
    )}
  >
    <input type="radio" name={group} checked={isChosen} onChange={onChoose} className="sr-only" />
    {children}
  </label>
)
