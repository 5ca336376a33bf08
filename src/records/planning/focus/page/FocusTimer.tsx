import { useEffect, useRef, type ReactNode } from 'react'
import { toast } from 'sonner'
import type { Todo } from '@/services/TodosApi'
import type { AlertSettings } from '../countdownRules'
import { useCountdown } from '../CountdownStore'
import { FocusButtons } from './FocusButtons'
import { FocusFace } from './FocusFace'
import { FocusQuickSwitches } from './FocusQuickSwitches'
import { useFocusLengths } from './useFocusLengths'
import { useFocusNoise } from './useFocusNoise'
import { useIsLandscapePhone } from './useIsLandscapePhone'

interface FocusTimerProps {
  heading?: ReactNode
  todo?: Todo
  /** Saves alarm settings for this todo only. */
  onChangeAlert?: (settings: Partial<AlertSettings>) => void
}

/** The countdown's ring with its controls, side by side on a phone in landscape. */
export function FocusTimer({ heading, todo, onChangeAlert }: FocusTimerProps) {
  const isLandscape = useIsLandscapePhone()
  useRestEndNotice()
  useFocusNoise()
  const { modes, changeLength } = useFocusLengths(todo)
  const face = (
    <FocusFace
      pomodoroCount={todo?.pomodoroCount ?? 0}
      onTimeChange={changeLength}
      size={isLandscape ? 'min(55dvh, 240px)' : undefined}
    />
  )
  // The hooks above must stay before this return, because React needs the same hooks in the same
  // order on each render. In landscape, the heading and the quick switches aren't shown.
  if (isLandscape)
    return (
      <div className="flex grow items-center justify-center gap-12 px-gutter pb-4">
        {face}
        <div className="grid justify-items-center gap-4">
          {modes('flex-col *:grow-0 *:basis-auto')}
          <FocusButtons />
        </div>
      </div>
    )
  return (
    <div className="flex grow flex-col items-center pt-1 pb-[calc(var(--safe-area-bottom)+.75rem)] tablet:pb-8">
      {heading}
      {modes('mt-4 mb-auto w-70 max-w-[calc(100%-2*var(--gutter))]')}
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
    // The ref starts with the current phase, so opening the page with an idle countdown shows no
    // message. It may only be overwritten after this comparison, otherwise the step from resting
    // to idle would never be seen.
    if (before.current === 'resting' && phase === 'idle') toast.info('休息结束，准备开始下一个番茄钟')
    before.current = phase
  }, [phase])
}
