import { CalendarDays } from 'lucide-react'
import type { CSSProperties } from 'react'
import { NAV_PRIMARY_TABS } from '@/core/pages/primaryTabs'
import { cn } from '@/ui/cn'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { ThemeIconPreviewContext } from '@/ui/icons/iconStore'
import { NAV_BLOCK_ICONS } from '../navigation/navIcons'
import type { ThemeIconUrls } from './themeAssetCache'
import type { ThemeIconKey } from './themeFormat'

interface ThemeAppearanceMockProps {
  name: string
  style?: CSSProperties
  /** A built-in palette. Either this or `appearance` is given. */
  palette?: { id: string; glass: boolean }
  /** A theme of the user. */
  appearance?: { id: string; decorationUrl?: string; markdown: string }
  icons?: ThemeIconUrls
}

/** The theme icon of each tab. The last tab has none. */
const TAB_ICONS: Partial<Record<string, ThemeIconKey>> = {
  assistant: 'assistant',
  memory: 'memory',
  goals: 'action',
  star: 'constellation',
}

/** A small mock-up of the app in the colours of a palette or theme that isn't applied. */
export function ThemeAppearanceMock({ name, style, palette, appearance, icons = {} }: ThemeAppearanceMockProps) {
  return (
    <ThemeIconPreviewContext value>
      <div
        role="img"
        aria-label={`${name}外观预览`}
        data-theme-preview=""
        data-palette-preview={palette?.id}
        data-preview-glass={palette?.glass ? 'on' : undefined}
        data-custom-theme={appearance?.id}
        style={style}
        className="relative flex flex-col gap-2.5 overflow-hidden rounded-card border border-border bg-background p-3.5 text-sm text-foreground"
      >
        {appearance?.decorationUrl && (
          <img
            src={appearance.decorationUrl}
            alt=""
            className="pointer-events-none absolute top-0 right-0 size-14 object-contain"
          />
        )}
        <div className="flex items-center gap-2 font-semibold">
          <VelmorineAssistant size={16} className="text-primary" />
          岚汐记
          <span className="ml-auto rounded-full bg-fill px-2 py-0.5 text-2xs font-normal text-muted-foreground">
            外观预览
          </span>
        </div>
        <RecordCard markdown={appearance?.markdown} />
        <WeekCard />
        <div className="grid grid-cols-[1.4fr_1fr] gap-2 text-center font-semibold">
          <span className="rounded-control bg-action py-2 text-action-foreground">开始记录</span>
          <span className="rounded-control bg-fill py-2">查看全部</span>
        </div>
        <ChatCard />
        <div data-surface="chrome" className="-mx-3.5 -mb-3.5 flex border-t pt-2 pb-2.5">
          {NAV_PRIMARY_TABS.map(({ key, label }) => {
            const picture = icons[TAB_ICONS[key] ?? ('' as ThemeIconKey)]
            const Icon = NAV_BLOCK_ICONS[key]
            const isCurrent = key === 'memory'
            return (
              <span
                key={key}
                className={cn(
                  'flex flex-1 flex-col items-center gap-0.5 text-2xs',
                  isCurrent ? 'font-semibold text-primary' : 'text-muted-foreground',
                )}
              >
                {picture ? (
                  <img src={picture} alt="" data-icon-source="theme" className="size-4 object-contain" />
                ) : (
                  <Icon size={16} tone={isCurrent ? 'duotone' : 'mono'} />
                )}
                {label}
              </span>
            )
          })}
        </div>
      </div>
    </ThemeIconPreviewContext>
  )
}

const CARD = 'rounded-inner p-3'

const RecordCard = ({ markdown }: { markdown?: string }) => (
  <div data-surface="content" className={CARD}>
    <p className="flex items-center gap-1 text-2xs text-muted-foreground">
      <CalendarDays size={12} />
      今天 · 生活记录
    </p>
    <div className={markdown ? `md-sample markdown mt-1 text-sm md-theme-${markdown}` : 'mt-1 text-sm'}>
      <h2 className="font-semibold">给日常留一点光</h2>
      <p className="text-xs">记录散步时的微风，和刚好遇见的晚霞。</p>
    </div>
    <span className="mt-2 inline-block rounded-full bg-primary-soft px-2 py-0.5 text-2xs text-primary">日常灵感</span>
  </div>
)

const WeekCard = () => (
  <div data-surface="content" className={CARD}>
    <p className="flex items-center gap-2 text-xs">
      本周记录
      <span className="rounded-full bg-accent px-2 text-2xs text-accent-foreground">连续 3 天</span>
      <span className="ml-auto text-muted-foreground">12 篇</span>
    </p>
    <span className="mt-2 block h-1 rounded-full bg-fill">
      <span className="block h-full w-2/3 rounded-full bg-primary" />
    </span>
  </div>
)

const ChatCard = () => (
  <div data-surface="content" className={cn(CARD, 'flex flex-col gap-1.5 text-xs')}>
    <span className="text-2xs text-muted-foreground">聊天消息</span>
    <span data-preview-bubble="user" className="self-end rounded-bubble bg-(--bubble-user) px-2.5 py-1.5">
      今天也记一条吧。
    </span>
    <span data-preview-bubble="assistant" className="self-start rounded-bubble bg-muted px-2.5 py-1.5">
      好呀，散步回来就写。
    </span>
    <span className="mt-1 flex items-center rounded-full border border-border py-1 pr-1 pl-3 text-muted-foreground">
      和岚汐管家聊聊…
      <span className="ml-auto grid size-5 place-items-center rounded-full bg-action text-action-foreground">↑</span>
    </span>
  </div>
)
