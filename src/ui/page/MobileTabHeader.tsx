/*
 * Renders the top bar of the main pages, or nothing in a layout mode other than phone. The path
 * drives its parts: primary tabs other than home get a start-aligned title and no left button,
 * while home and other paths get a centred title with a button before it. `title`, `rightSlot` and
 * the two callbacks replace what would otherwise follow from the path.
 */
import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocation } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useSidebarStore } from '@/core/navigation/sidebarStore'
import { isHomePath, isPrimaryTabPath } from '@/core/pages/primaryTabs'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { cn } from '../cn'
import { HeaderBar } from './HeaderBar'
import { HeaderIconButton } from './HeaderIconButton'
import { HeaderSearchButton } from './HeaderSearchButton'
import { HEADER_SIDE, HeaderTitle } from './HeaderTitle'
import { MenuLines } from './MenuLines'

interface MobileTabHeaderProps {
  title?: ReactNode
  subtitle?: ReactNode
  sticky?: boolean
  /**
   * If this is false, or the path has no search, a spacer fills the right side in place of the
   * search button.
   */
  showRightButtons?: boolean
  onSearchClick?: () => void
  /**
   * Null and undefined fall back to the search button or the spacer. `false` counts as given and
   * leaves the side empty.
   */
  rightSlot?: ReactNode
  onBack?: () => void
}

/** The header of the main pages on phones. */
export function MobileTabHeader(props: MobileTabHeaderProps) {
  const { sticky = false, showRightButtons = true, onSearchClick = () => appRouter.push('/search') } = props
  const [path] = useLocation()
  if (useLayoutMode().modeByWidth !== 'phone') return null

  const isTab = isPrimaryTabPath(path) && !isHomePath(path)
  return (
    <HeaderBar sticky={sticky} hasOfflineStrip>
      <div className="flex h-header items-center gap-1 px-1.5">
        {!isTab && (
          <div className={HEADER_SIDE}>
            <LeftButton path={path} onBack={props.onBack} />
          </div>
        )}
        <HeaderTitle
          title={props.title ?? titleOf(path)}
          subtitle={props.subtitle}
          align={isTab ? 'start' : 'center'}
          className={isTab ? 'pl-[calc(var(--gutter)-.375rem)] text-xl' : 'max-w-[calc(100vw-160px)]'}
        />
        <div className={cn(HEADER_SIDE, 'justify-end', isTab && 'grow-0')}>
          {props.rightSlot ??
            (showRightButtons && hasSearch(path) ? (
              <HeaderSearchButton onClick={onSearchClick} />
            ) : (
              <span className="w-10" />
            ))}
        </div>
      </div>
    </HeaderBar>
  )
}

/**
 * On the home path the button opens the sidebar and `onBack` is ignored. Elsewhere `onBack` takes
 * precedence over `navigateBack`, which gets the current path.
 */
function LeftButton({ path, onBack }: { path: string; onBack?: () => void }) {
  if (isHomePath(path))
    return (
      <HeaderIconButton ariaLabel="打开菜单" onClick={() => useSidebarStore.getState().open()}>
        <MenuLines />
      </HeaderIconButton>
    )
  return (
    <HeaderIconButton ariaLabel="返回" onClick={onBack ?? (() => navigateBack(appRouter, { pathname: path }))}>
      <ArrowLeft />
    </HeaderIconButton>
  )
}

const TITLES: Partial<Record<string, string>> = {
  diaries: '日记',
  goals: '行动',
  finance: '记账',
  chat: '聊天',
  album: '相册',
  audio: '音频',
  notes: '随记',
}

/**
 * The part before the leading slash is empty, so `/diaries/12` gives `diaries` from index 1, and
 * `/` gives an empty string.
 */
const firstSegment = (path: string) => path.split('/')[1] ?? ''

/**
 * Subpaths share the title of their first segment. A segment without an entry, as for `/`, gets
 * `岚汐记`.
 */
const titleOf = (path: string) => TITLES[firstSegment(path)] ?? '岚汐记'

/**
 * The first list compares only the first segment, so `/chat/5` has a search button too. The second
 * compares the whole normalized path.
 */
const hasSearch = (path: string) =>
  isHomePath(path) ||
  ['chat', 'album', 'audio', 'notes', 'drive'].includes(firstSegment(path)) ||
  ['/diaries', '/goals', '/finance', '/pages/list'].includes(normalizeRoutePath(path))
