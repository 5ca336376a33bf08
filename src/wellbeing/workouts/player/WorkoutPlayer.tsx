import { LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { userTabStore } from '@/core/session/userStore'
import { getCurrentUserId } from '@/localdata/currentUser'
import { VIEWER_PALETTE } from '@/media/viewer/viewerSheetProps'
import type { WorkoutPlan, WorkoutReward } from '@/services/WorkoutApi'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { useVoiceGuidance } from '@/wellbeing/mindfulness/voice/useVoiceGuidance'
import { PlayerBackdrop } from './PlayerBackdrop'
import { PlayerControlBar } from './PlayerControlBar'
import { PlayerDoneScreen } from './PlayerDoneScreen'
import { PlayerSideButtons } from './PlayerSideButtons'
import { PlayerStartScreen } from './PlayerStartScreen'
import { recordRun } from './recordRun'
import { StepGuideDialog } from './StepGuideDialog'
import { WorkoutRewardDialog } from './WorkoutRewardDialog'
import { WorkoutRun, type RunProgress, type RunResult } from './WorkoutRun'

interface WorkoutPlayerProps {
  plan: WorkoutPlan
  /** The id of a todo that is checked off when the workout is completed. */
  todoId?: string
  /** The index of the step that the user wants to try out. Only this step is played, and the run isn't recorded. */
  stepIndex?: number
  onExit: () => void
  onEditStep: (index: number) => void
}

/** A full-screen dark player. The phone usually lies on the floor, so everything important is large or spoken. */
export function WorkoutPlayer({ plan: latest, todoId, stepIndex, onExit, onEditStep }: WorkoutPlayerProps) {
  const voice = useVoiceGuidance()
  const [isRecording, setRecording] = useState(false)
  /** True while an unfinished workout is being saved. The controls are hidden, so that it can't be resumed. */
  const [isLeaving, setLeaving] = useState(false)
  const [reward, setReward] = useState<WorkoutReward>()
  const [open, setOpen] = useState<'guide' | 'exit' | 'edit'>()
  const isTrial = stepIndex !== undefined
  const isOnView = useIsOnView()

  const record = async (result: RunResult) => {
    // Closes an open confirmation: the workout it refers to has ended.
    setOpen(undefined)
    if (isTrial) return
    setRecording(true)
    setReward(await recordRun(todoId, result))
    setRecording(false)
  }
  const progressKey = `workout-progress:${latest.id}`
  const [run] = useState(() => {
    const created = new WorkoutRun(latest, stepIndex, voice, (result) => void record(result))
    const interrupted = isTrial ? null : userTabStore.read(progressKey)
    if (interrupted) created.restore(JSON.parse(interrupted) as RunProgress)
    return created
  })
  useEffect(() => run.update(latest), [run, latest])
  const state = useStore(run.store)

  const { plan, segments, status, at, countdown } = state
  const segment = segments[Math.min(at, segments.length - 1)]!
  const step = plan.steps[segment.stepIndex]!
  const isDrawing = !!latest.illustrationPendingStepIds?.includes(step.id)
  const isUnderWay = status === 'playing' || status === 'paused'
  const progress: RunProgress = { at, elapsed: state.elapsed, done: state.done }
  const kept = isUnderWay && !isTrial && !isLeaving ? JSON.stringify(progress) : ''
  // A reload doesn't unmount the component, so the progress stays in the tab, and the user can continue.
  useEffect(() => {
    if (!kept) return undefined
    userTabStore.write(progressKey, kept)
    return () => userTabStore.remove(progressKey)
  }, [kept, progressKey])
  const exit = () => (isUnderWay ? setOpen('exit') : onExit())
  /** The user has been told that this workout won't be recorded. */
  const isGivenUp = useRef(false)
  const edit = () => {
    isGivenUp.current = true
    onEditStep(segment.stepIndex)
  }
  const quit = async () => {
    setLeaving(true)
    await record(run.quit())
    if (isOnView.current) onExit()
  }
  // The browser's back button leaves the page without a question. What was done until then is recorded.
  const recordLeft = useEffectEvent(() => {
    if (isUnderWay && !isLeaving && !isGivenUp.current && getCurrentUserId()) void record(run.quit())
  })
  useEffect(
    () => () => {
      recordLeft()
      run.leave()
    },
    [run],
  )
  return (
    <main
      data-theme-page
      data-palette-preview={VIEWER_PALETTE}
      data-preview-glass="on"
      className="fixed inset-0 isolate overflow-hidden bg-black text-white select-none"
    >
      <PlayerBackdrop plan={plan} step={step} status={status} isCountingDown={countdown !== undefined} />
      <div className="absolute inset-0 top-(--offline-strip-height,0px) flex flex-col">
        {isUnderWay && (
          <header className="px-gutter pt-[calc(var(--safe-area-top)+.75rem)] tablet:px-6 tablet:pt-5">
            <div aria-hidden className="flex gap-1">
              {plan.steps.map(({ id }, index) => (
                <i
                  key={id}
                  className={`h-[3px] grow rounded-full ${index < segment.stepIndex ? 'bg-white/55' : index === segment.stepIndex ? 'bg-white' : 'bg-white/22'}`}
                />
              ))}
            </div>
            <h1 className="mt-3 flex items-baseline gap-2.5 text-lg font-semibold">
              <span className="text-sm font-normal text-white/78 tabular-nums">
                {segment.stepIndex + 1}/{plan.steps.length}
              </span>
              <span className="min-w-0 truncate">{step.title}</span>
              {isDrawing && <span className="shrink-0 text-xs font-normal text-white/78">动作图生成中</span>}
            </h1>
          </header>
        )}
        {status !== 'completed' && !isLeaving && (
          <PlayerSideButtons
            run={run}
            state={state}
            isUnderWay={isUnderWay}
            onGuide={step.instruction || step.aiDetail ? () => setOpen('guide') : undefined}
            onEdit={isUnderWay && !isTrial ? () => setOpen('edit') : edit}
            onExit={exit}
          />
        )}
        {status === 'ready' && (
          <PlayerStartScreen
            plan={latest}
            trialStep={stepIndex}
            isDrawing={isTrial ? isDrawing : !!latest.illustrationPendingStepIds?.length}
            onStart={run.start}
          />
        )}
        {countdown !== undefined && (
          <p
            role="timer"
            aria-label="准备倒数"
            className="pointer-events-none absolute inset-0 grid place-items-center text-[11rem] leading-none tabular-nums [text-shadow:0_2px_24px_rgb(0_0_0/.55)]"
          >
            {countdown}
          </p>
        )}
        {isUnderWay && !isLeaving && <PlayerControlBar run={run} state={state} step={step} segment={segment} />}
        {isLeaving && (
          <p role="status" className="m-auto flex items-center gap-3">
            <LoaderCircle size={20} aria-hidden className="animate-spin" />
            保存中...
          </p>
        )}
        {status === 'completed' && (
          <PlayerDoneScreen
            title={isTrial ? '试放完成' : '训练完成'}
            elapsed={state.elapsed}
            done={state.done.length}
            total={plan.steps.length}
            isRecording={isRecording}
            onAgain={run.again}
            onExit={onExit}
          />
        )}
      </div>
      <StepGuideDialog open={open === 'guide'} onClose={() => setOpen(undefined)} step={step} />
      <ConfirmDialog
        open={open === 'exit'}
        onOpenChange={() => setOpen(undefined)}
        title="退出训练？"
        text="已完成的训练会保存为记录，未完成的部分不会计入。"
        cancel="继续训练"
        confirm="退出"
        onConfirm={() => void quit()}
      />
      <ConfirmDialog
        open={open === 'edit'}
        onOpenChange={() => setOpen(undefined)}
        title="结束训练去编辑？"
        text="这次训练还没做完，现在离开不会留下记录。"
        cancel="继续训练"
        confirm="去编辑"
        onConfirm={edit}
      />
      {SYSTEM_FEATURE_ENABLED && <WorkoutRewardDialog reward={reward} onClose={() => setReward(undefined)} />}
    </main>
  )
}
