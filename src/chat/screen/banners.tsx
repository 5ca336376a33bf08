import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { VelmorineAssistant, VelmorineDiary, VelmorineInsight } from '@/ui/icons/brandIcons'

/** Small stateless elements around the list of messages. */

export const GrowthInsightHeader = () => (
  <header className="flex items-center gap-3 border-b border-border px-gutter py-3">
    <span className="grid size-9 place-items-center rounded-full bg-(--theme-icon-tile)">
      <VelmorineInsight tone="mono" size={20} />
    </span>
    <p>
      <b className="block text-sm font-semibold">AI 成长洞察</b>
      <span className="block text-xs text-muted-foreground">基于你的记录深度分析</span>
    </p>
  </header>
)

export const ChatInitializingIndicator = () => (
  <div role="status" aria-label="正在加载对话" className="flex items-center gap-2.5">
    <span className="grid size-8 place-items-center rounded-full bg-(--theme-icon-tile)">
      <VelmorineAssistant tone="mono" size={18} />
    </span>
    <span data-surface="content" className="flex gap-1 rounded-bubble px-3.5 py-3.5">
      {[0, 100, 200].map((delay) => (
        <i
          key={delay}
          style={{ animationDelay: `${delay}ms` }}
          className="size-1.5 animate-breathe rounded-full bg-muted-foreground"
        />
      ))}
    </span>
  </div>
)

/** Selector of the element to which a chat scrolls when it opens with a `PrependedBotMessage`. */
export const PREPENDED_MESSAGE_ANCHOR = '[data-prepended-message]'

export const PrependedBotMessage = ({ message }: { message: { title?: string; content?: string } }) => (
  <div className="relative max-w-[85%] rounded-bubble bg-fill px-3.5 py-2.5">
    {/* The scroll target. It lies above the text, because on phones the header covers the top of the list. */}
    <span
      data-prepended-message
      className="absolute -top-[calc(var(--header-height)+var(--safe-area-top)+0.75rem)] tablet:-top-3"
    />
    {message.title && <p className="mb-1 text-xs text-primary">{message.title}</p>}
    <p className="text-base whitespace-pre-line">{message.content}</p>
  </div>
)

export const EditingBanner = ({ onCancel }: { onCancel: () => void }) => (
  <div className="mb-2 flex items-center justify-between px-1 text-xs text-muted-foreground">
    正在编辑消息
    <button type="button" onClick={onCancel} className={cn(TOUCH_AREA, 'text-primary')}>
      取消编辑
    </button>
  </div>
)

export const OrganizeDiaryButton = ({ onClick }: { onClick: () => void }) => (
  <button
    type="button"
    onClick={onClick}
    className="ui-control ui-pressable flex h-control w-full items-center justify-center gap-2 rounded-full bg-action text-sm font-semibold text-action-foreground hover:bg-action-hover"
  >
    <VelmorineDiary tone="mono" size={20} />
    整理成日记
  </button>
)
