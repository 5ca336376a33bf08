import { ArrowLeft } from 'lucide-react'
import { Link } from 'wouter'
import type { PickedMessages } from '@/chat/screen/ShareableChatView'
import { useSidebarStore } from '@/core/navigation/sidebarStore'
import { useAssistantNotificationCount } from '@/shell/navigation/assistantCount'
import { Button } from '@/ui/form/Button'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { HEADER_SIDE, HeaderTitle } from '@/ui/page/HeaderTitle'
import { MenuLines } from '@/ui/page/MenuLines'
import { PageOfflineStrip } from '@/ui/page/PageOfflineStrip'

const SUBTITLE = '内容由AI生成'

interface HomeHeaderProps {
  title: string
  onSearch: () => void
  /** Called by the back button in a chat about a single record. The main chat has the menu button there. */
  onBack?: () => void
  /** The selected messages. While the user selects some, the header only shows their number and a cancel button. */
  picked?: PickedMessages
}

export function HomeHeader({ title, onSearch, onBack, picked }: HomeHeaderProps) {
  const name = (
    <Link href="/assistant-settings" title="管家设置">
      {title}
    </Link>
  )
  if (useLayoutMode().modeByWidth !== 'phone')
    return picked ? (
      <DesktopPageHeader sticky center={<SelectionHeader {...picked} />} className="border-(--surface-chrome-border)" />
    ) : (
      <DesktopPageHeader
        sticky
        title={name}
        subtitle={SUBTITLE}
        titleAlign="start"
        onBack={onBack}
        className="border-(--surface-chrome-border)"
        actions={<HeaderSearchButton onClick={onSearch} />}
      />
    )
  return (
    // Opaque, because messages scroll behind the header and would make its text unreadable.
    <HeaderBar sticky={false} className="[--surface-chrome-blur:none] [--surface-chrome:var(--background)]">
      <div className="flex h-header items-center gap-1 px-1.5">
        {picked ? (
          <SelectionHeader {...picked} />
        ) : (
          <>
            <div className={HEADER_SIDE}>
              {onBack ? (
                <HeaderIconButton ariaLabel="返回" onClick={onBack}>
                  <ArrowLeft />
                </HeaderIconButton>
              ) : (
                <MenuButton />
              )}
            </div>
            <HeaderTitle title={name} subtitle={SUBTITLE} align="center" />
            <div className={`${HEADER_SIDE} justify-end`}>
              <HeaderSearchButton onClick={onSearch} />
            </div>
          </>
        )}
      </div>
      <PageOfflineStrip />
    </HeaderBar>
  )
}

const SelectionHeader = ({ count, exit }: PickedMessages) => (
  <div className="flex grow items-center">
    <div className={HEADER_SIDE}>
      <Button variant="ghost" size="sm" onClick={exit} className="font-normal tablet:-ml-3">
        取消
      </Button>
    </div>
    <HeaderTitle title="选择对话" align="center" />
    <div className={`${HEADER_SIDE} justify-end`}>
      {count > 0 && (
        <span className="text-xs text-muted-foreground tabular-nums max-tablet:pr-2.5">已选 {count} 条</span>
      )}
    </div>
  </div>
)

function MenuButton() {
  const { count } = useAssistantNotificationCount()
  return (
    <HeaderIconButton
      ariaLabel={count ? `打开菜单，${count} 条通知` : '打开菜单'}
      onClick={() => useSidebarStore.getState().open()}
    >
      <MenuLines />
      {count > 0 && <span className="absolute top-1.5 right-1 size-2 rounded-full bg-badge ring-2 ring-background" />}
    </HeaderIconButton>
  )
}
