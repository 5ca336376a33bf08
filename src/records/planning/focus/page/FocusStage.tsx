import { History, Info, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useScreenOrientationLock } from '@/core/device/useScreenOrientationLock'
import { GraphStarfield } from '@/graph/backdrop/GraphStarfield'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { useLeavingFocus } from './useLeavingFocus'

interface FocusStageProps {
  title: string
  actions: { onHistory?: () => void; onEdit?: () => void; onInfo?: () => void }
  notice?: ReactNode
  children?: ReactNode
}

/** The frame of the focus page: a starry sky, the header, and a back button that asks first while a countdown runs. */
export function FocusStage({ title, actions, notice, children }: FocusStageProps) {
  useScreenOrientationLock('auto')
  const { leave, dialog } = useLeavingFocus()
  const isOfTodo = !!actions.onInfo
  // Screen readers need a title even when none is visible.
  const name = title || <span className="sr-only">专注</span>
  const buttons = (
    <>
      {actions.onHistory && (
        <HeaderIconButton ariaLabel="查看历史记录" onClick={actions.onHistory}>
          <History />
        </HeaderIconButton>
      )}
      {actions.onEdit && (
        <HeaderIconButton ariaLabel="编辑待办" onClick={actions.onEdit}>
          <Pencil />
        </HeaderIconButton>
      )}
      {actions.onInfo && (
        <HeaderIconButton ariaLabel="待办详情" onClick={actions.onInfo}>
          <Info />
        </HeaderIconButton>
      )}
    </>
  )
  return (
    <PageLayout
      fullHeight
      className="*:not-first:relative"
      contentClassName="overflow-x-clip"
      header={
        <>
          <GraphStarfield />
          <MobilePageHeader
            sticky
            title={isOfTodo ? <span className="block pl-1 text-left tabular-nums">{name}</span> : name}
            titleLayout={isOfTodo ? 'flow' : 'center'}
            onBack={leave}
            rightContent={buttons}
            className="bg-transparent backdrop-filter-none"
          />
          <DesktopPageHeader
            sticky
            title={name}
            titleAlign="start"
            onBack={leave}
            actions={buttons}
            className="bg-transparent backdrop-filter-none"
          />
          {notice}
        </>
      }
    >
      {children}
      {dialog}
    </PageLayout>
  )
}
