import { History, Info, Pencil } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useScreenOrientationLock } from '@/core/device/useScreenOrientationLock'
import { GraphStarfield } from '@/graph/backdrop/GraphStarfield'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import type { AlertSettings } from '../countdownRules'
import { useCountdown } from '../CountdownStore'
import { FocusButtons } from './FocusButtons'
import { FocusFace } from './FocusFace'
import { FocusQuickSwitches } from './FocusQuickSwitches'
import { useFocusLengths } from './useFocusLengths'
import { useLeavingFocus } from './useLeavingFocus'
import { useLyingPhone } from './useLyingPhone'

interface FocusStageProps {
  title: string
  actions: { onHistory?: () => void; onEdit?: () => void; onInfo?: () => void }
  notice?: ReactNode
  heading?: ReactNode
  todo?: Todo
  /** The todo's own way to ring, in place of the general one. */
  onChangeAlert?: (settings: Partial<AlertSettings>) => void
  /** In place of the timer there are the children alone. */
  isEmpty?: boolean
  children?: ReactNode
}

/** The night with the timer in it. What is special about a todo comes from outside. */
export function FocusStage({ title, actions, notice, heading, todo, isEmpty = false, ...props }: FocusStageProps) {
  const isLying = useLyingPhone()
  useScreenOrientationLock('auto')
  const { leave, dialog } = useLeavingFocus()
  // A screen reader names the page also when nothing is written there.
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
            title={todo ? <span className="block pl-1 text-left tabular-nums">{name}</span> : name}
            titleLayout={todo ? 'flow' : 'center'}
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
      {!isEmpty && <Timer isLying={isLying} heading={heading} todo={todo} onChangeAlert={props.onChangeAlert} />}
      {props.children}
      {dialog}
    </PageLayout>
  )
}

type TimerProps = Pick<FocusStageProps, 'heading' | 'todo' | 'onChangeAlert'> & { isLying: boolean }

function Timer({ isLying, heading, todo, onChangeAlert }: TimerProps) {
  useRestEndNotice()
  const { modes, changeLength } = useFocusLengths(todo)
  const face = (
    <FocusFace
      pomodoroCount={todo?.pomodoroCount ?? 0}
      onTimeChange={changeLength}
      size={isLying ? 'min(55dvh, 240px)' : undefined}
    />
  )
  if (isLying)
    return (
      <div className="flex grow items-center justify-center gap-12 px-gutter pb-4">
        {face}
        <div className="grid justify-items-center gap-4">
          {modes(cn('flex-col *:grow-0 *:basis-auto'))}
          <FocusButtons />
        </div>
      </div>
    )
  return (
    <div className="flex grow flex-col items-center pt-1 pb-[calc(var(--safe-area-bottom)+.75rem)] tablet:pb-8">
      {heading}
      {modes('w-70 mt-4 mb-auto')}
      <div className="py-4">{face}</div>
      <div className="mt-1 mb-auto pb-6">
        <FocusButtons />
      </div>
      <FocusQuickSwitches todo={todo} onChangeAlert={onChangeAlert} />
    </div>
  )
}

function useRestEndNotice(): void {
  const phase = useCountdown((state) => state.phase)
  const before = useRef(phase)
  useEffect(() => {
    if (before.current === 'resting' && phase === 'idle') toast.info('休息结束，准备开始下一个番茄钟')
    before.current = phase
  }, [phase])
}
