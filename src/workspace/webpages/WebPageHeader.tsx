/*
 * Draws the header above a web page, once for mobile and once for desktop, from the same props.
 * Both headers are rendered together; nothing here chooses between them by screen size. They
 * differ in where the actions sit: desktop has separate buttons beside a short menu, mobile has
 * one menu with more entries. No state is kept here, and each action goes to a callback of the
 * parent.
 */
import { Ellipsis, Info, Maximize2, RefreshCw, RotateCw, Share2, Trash2 } from 'lucide-react'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HEADER_ICON_BUTTON_CLASS, HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'

interface WebPageHeaderProps {
  title: string
  /** Says that the page was made by AI. */
  origin?: string
  /**
   * If false, both headers keep the title and the way back but offer no actions. The mobile one
   * then fills the menu's place with an empty element.
   */
  hasPage: boolean
  hasDescription: boolean
  /**
   * Only chooses the label of the rotation entry, which names the orientation to switch to: true
   * shows 竖屏查看.
   */
  isLandscape: boolean
  /** Only passed on Android, where the app can rotate the screen. */
  onToggleLandscape?: () => void
  onBack: () => void
  onRefresh: () => void
  /**
   * Offered only as a desktop button; the mobile menu has no entry for it.
   */
  onZoom: () => void
  /**
   * One callback serves the three overlays, so the parent decides how each is shown. Deletion is
   * only requested here, not carried out.
   */
  onOpen: (overlay: 'info' | 'delete' | 'share') => void
}

export function WebPageHeader(props: WebPageHeaderProps) {
  // The props that are not unpacked here are read by the menu, which receives the whole object in
  // both headers.
  const { title, origin, hasPage, onBack, onRefresh, onZoom, onOpen } = props
  return (
    <>
      <MobileTabHeader
        sticky
        title={title}
        subtitle={origin}
        onBack={onBack}
        rightSlot={hasPage ? <MoreMenu {...props} isWhole /> : <span className="w-10" />}
      />
      <DesktopPageHeader
        sticky
        // The page below uses the full width, so the header does too.
        className="[--content-max-w:none]"
        titleAlign="start"
        title={title}
        subtitle={origin}
        onBack={onBack}
        actions={
          hasPage && (
            <>
              <HeaderIconButton ariaLabel="刷新网页" title="刷新网页" onClick={onRefresh}>
                <RefreshCw />
              </HeaderIconButton>
              <HeaderIconButton ariaLabel="分享" title="分享" onClick={() => onOpen('share')}>
                <Share2 />
              </HeaderIconButton>
              <HeaderIconButton ariaLabel="放大" title="放大查看（隐藏侧栏与页头）" onClick={onZoom}>
                <Maximize2 />
              </HeaderIconButton>
              <MoreMenu {...props} />
            </>
          )
        }
      />
    </>
  )
}

/** With `isWhole` the menu contains all actions, because the mobile header has no room for separate buttons. */
function MoreMenu({ isWhole = false, ...props }: WebPageHeaderProps & { isWhole?: boolean }) {
  // Rotation and description appear in both menus if they are available. Refreshing and sharing
  // depend on `isWhole`, since desktop has buttons for them and would otherwise offer them twice.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label="更多操作" className={HEADER_ICON_BUTTON_CLASS}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {isWhole && (
          <DropdownMenuItem onSelect={props.onRefresh}>
            <RefreshCw />
            刷新网页
          </DropdownMenuItem>
        )}
        {props.onToggleLandscape && (
          <DropdownMenuItem onSelect={props.onToggleLandscape}>
            <RotateCw />
            {props.isLandscape ? '竖屏查看' : '横屏查看'}
          </DropdownMenuItem>
        )}
        {props.hasDescription && (
          <DropdownMenuItem onSelect={() => props.onOpen('info')}>
            <Info />
            网页介绍
          </DropdownMenuItem>
        )}
        {isWhole && (
          <DropdownMenuItem onSelect={() => props.onOpen('share')}>
            <Share2 />
            分享
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onSelect={() => props.onOpen('delete')}>
          <Trash2 />
          删除网页
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
