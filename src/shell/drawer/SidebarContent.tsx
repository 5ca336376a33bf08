/*
 * Lays out the drawer with a fixed header above a scrolling part. Presses that lead to a page go
 * through `onNavigate`, so that the drawer closes first. The content stays mounted while the
 * drawer is closed, so the open state is handed down to the parts that load data.
 */
import { ChevronRight, Settings } from 'lucide-react'
import { useAuth } from '@/auth/useAuth'
import { CONNECTIONS_NAV_LEAF } from '@/core/pages/navTree'
import { Button } from '@/ui/form/Button'
import { VelmorineConnection } from '@/ui/icons/brandIcons'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ActivityHeatmapCard } from './ActivityHeatmapCard'
import { MobileSidebarConversations } from './MobileSidebarConversations'

interface SidebarContentProps {
  /**
   * Can be false while this is rendered: the content is prepared in the closed drawer and kept
   * after closing.
   */
  isOpen: boolean
  /** Closes the drawer and opens this path. */
  onNavigate: (path: string) => void
}

/** The content of the drawer: the user's name, recent activity, tasks, groups and messages from the assistant. */
export function SidebarContent({ isOpen, onNavigate }: SidebarContentProps) {
  const { user } = useAuth()
  // The conversations need both an open drawer and a user. The heatmap card gets `isOpen` itself,
  // because it also collapses by it, and checks the user on its own.
  const isEnabled = isOpen && !!user
  return (
    <div className="flex h-full flex-col pt-safe-top">
      <SidebarProfileHeader name={user?.username || '岚汐旅者'} onNavigate={onNavigate} />
      <div className="min-h-0 grow overflow-y-auto overscroll-contain px-4 pt-1 pb-[calc(1rem+var(--safe-area-bottom))]">
        <ActivityHeatmapCard
          isOpen={isOpen}
          userId={user?.id}
          onDateClick={(day) => onNavigate(`/search?date=${day}`)}
        />
        <Button
          variant="ghost"
          className="mt-2 w-full justify-start gap-3 px-4 font-normal"
          onClick={() => onNavigate(CONNECTIONS_NAV_LEAF.href)}
        >
          <VelmorineConnection size={22} aria-hidden />
          {CONNECTIONS_NAV_LEAF.label}
          <ChevronRight size={16} className="ml-auto text-muted-foreground" aria-hidden />
        </Button>
        <MobileSidebarConversations enabled={isEnabled} userId={user?.id} onNavigate={onNavigate} />
      </div>
    </div>
  )
}

/**
 * Stands outside the scrolling part, so it stays in view. A long name is cut off instead of
 * pushing the settings button out.
 */
function SidebarProfileHeader({ name, onNavigate }: { name: string; onNavigate: (path: string) => void }) {
  return (
    <header className="flex h-header shrink-0 items-center gap-2 pr-1.5 pl-4">
      <button
        type="button"
        onClick={() => onNavigate('/profile')}
        className="min-h-touch min-w-0 grow truncate text-left text-xl font-semibold"
      >
        {name}
      </button>
      <HeaderIconButton ariaLabel="更多设置" onClick={() => onNavigate('/profile/more-settings')}>
        <Settings />
      </HeaderIconButton>
    </header>
  )
}
