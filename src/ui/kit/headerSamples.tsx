/*
 * Shows the page headers with sample titles and actions, each in a bordered frame. The first frame
 * holds both the mobile and the desktop tab header; a frame whose headers render nothing is hidden
 * by `empty:hidden`, so it leaves no empty box. The handlers do nothing, so no header navigates or
 * switches its segment through them.
 */
import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { DesktopPageHeaderSkeleton } from '@/ui/page/DesktopPageHeaderSkeleton'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageHeader } from '@/ui/page/PageHeader'
import { SegmentedPageHeader } from '@/ui/page/SegmentedPageHeader'
import { Sample } from './Sample'

/**
 * One element used by three headers. React mounts a separate instance at each place, so they share
 * no state.
 */
const actions = (
  <>
    <HeaderIconButton ariaLabel="创建">
      <Plus />
    </HeaderIconButton>
    <HeaderSearchButton />
  </>
)
/**
 * Serves as back handler and as segment handler. As `activeId` is fixed too, "diary" stays the
 * active segment whichever one is chosen.
 */
const stay = () => undefined

/** The page headers for the current width of the window. */
export const HeaderSamples = () => (
  <Sample name="标题栏" className="grid gap-3">
    <Frame>
      <MobileTabHeader sticky title="小汐" subtitle="内容由AI生成" rightSlot={actions} onBack={stay} />
      <DesktopPageHeader title="小汐" subtitle="内容由AI生成" actions={actions} />
    </Frame>
    <Frame>
      <PageHeader title="管家设置" onBack={stay} actions={<HeaderSearchButton />} />
    </Frame>
    <Frame>
      <SegmentedPageHeader
        title="记忆"
        ariaLabel="记忆分段"
        items={[
          { id: 'notes', label: '随记' },
          { id: 'diary', label: '日记' },
          { id: 'drive', label: '网盘' },
        ]}
        activeId="diary"
        onChange={stay}
        actions={actions}
      />
    </Frame>
    <Frame>
      <DesktopPageHeader title="主题与排版" onBack={stay} backLabel="设置" titleAlign="center" width="panel" />
    </Frame>
    <Frame>
      <DesktopPageHeaderSkeleton sticky={false} />
    </Frame>
  </Sample>
)

/** `overflow-hidden` makes sticky headers stick to this frame instead of the page. */
const Frame = ({ children }: { children: ReactNode }) => (
  <div className="min-w-0 overflow-hidden rounded-card border empty:hidden">{children}</div>
)
