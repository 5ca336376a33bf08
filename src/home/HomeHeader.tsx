import { ArrowLeft } from 'lucide-react'
import { Link } from 'wouter'
import { useSidebarStore } from '@/core/navigation/sidebarStore'
import { useAssistantNotificationCount } from '@/shell/navigation/assistantCount'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { HeaderTitle } from '@/ui/page/HeaderTitle'
import { MenuLines } from '@/ui/page/MenuLines'
import { PageOfflineStrip } from '@/ui/page/PageOfflineStrip'

const SUBTITLE = '内容由AI生成'

interface HomeHeaderProps {
  title: string
  onSearch: () => void
  /** From the conversation about one record; the main one has the menu there. */
  onBack?: () => void
}

export function HomeHeader({ title, onSearch, onBack }: HomeHeaderProps) {
  const name = (
    <Link href="/assistant-settings" title="管家设置" className="pointer-events-auto">
      {title}
    </Link>
  )
  if (useLayoutMode().modeByWidth !== 'phone')
    return (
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
    <HeaderBar sticky={false}>
      <div className="relative flex h-header items-center justify-between px-1.5">
        {onBack ? (
          <HeaderIconButton ariaLabel="返回" onClick={onBack}>
            <ArrowLeft />
          </HeaderIconButton>
        ) : (
          <MenuButton />
        )}
        <HeaderTitle title={name} subtitle={SUBTITLE} align="center" className="max-w-[calc(100%-6rem)]" />
        <HeaderSearchButton onClick={onSearch} />
      </div>
      <PageOfflineStrip />
    </HeaderBar>
  )
}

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
