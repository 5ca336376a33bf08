/*
 * Turns a description into a proposed list of steps, lets the user adjust it and passes the
 * selected steps to `onApply`. The description and the proposal are stored with `useDraftState`,
 * so they outlive an unmount, but closing the dialog discards the proposal. Edits go into the
 * proposed plan, while deselected steps are only noted by their index, so they come back with
 * their edits when selected again. The rows have no state of their own and report each change to
 * the dialog.
 */
import { Sparkles } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { toast } from 'sonner'
import { useDraftState } from '@/chat/engine/drafts/useDraftState'
import { WorkoutApi, type AiPlanResult, type WorkoutStepInput } from '@/services/WorkoutApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { useBusy } from '@/ui/form/useBusy'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { KindTag } from '../KindTag'
import { ClampedNumberField } from './step/ClampedNumberField'

/**
 * `onApply` is called before `onClose`. Its plan contains at least one step and none of the
 * deselected ones.
 */
interface AiPlanDialogProps {
  open: boolean
  onClose: () => void
  onApply: (plan: AiPlanResult) => void
}

/**
 * The indexes refer to `plan.steps`. A change that moves, adds or removes steps would therefore
 * have to adjust `excluded` as well.
 */
interface Proposal {
  plan: AiPlanResult
  /** The indexes of the steps that the user has deselected. */
  excluded: readonly number[]
}

/** The assistant suggests the steps of a course for a description. The user can deselect steps before adding them. */
export function AiPlanDialog({ open, onClose, onApply }: AiPlanDialogProps) {
  // The description has its own key, because closing discards the proposal but keeps the text for
  // another try.
  const [prompt, setPrompt] = useDraftState('workout-wish', '')
  const [proposal, setProposal] = useDraftState<Proposal | undefined>('workout-proposal', undefined)
  const { plan, excluded = [] } = proposal ?? {}
  const { isBusy, run } = useBusy()

  // Runs on cancelling, on dismissing the dialog and after applying. An unmount doesn't come
  // through here, which is why the proposal is still there when the user returns to the editor.
  const close = () => {
    setProposal(undefined)
    onClose()
  }
  // The earlier proposal stays until the new one arrives, and also if the request fails. The new
  // one starts with an empty `excluded`, since the old indexes would deselect unrelated steps.
  const ask = () => {
    const wish = prompt.trim()
    if (!wish) toast.error('请描述训练需求')
    else void run(async () => setProposal({ plan: await WorkoutApi.generateAiPlan(wish), excluded: [] }), 'AI 编排失败')
  }
  const apply = () => {
    // With the steps A, B and C and an `excluded` of [1], A and C are applied. The `!` holds
    // because the button is disabled without a plan.
    const steps = plan!.steps.filter((_, at) => !excluded.includes(at))
    if (!steps.length) {
      toast.error('请至少保留一个动作')
      // Returns before anything is closed, so the user can select a step again.
      return
    }
    onApply({ ...plan!, steps })
    // `close` keeps the description, so it has to be cleared here. Otherwise the next visit would
    // start with a wish that is already fulfilled.
    setPrompt('')
    close()
  }
  // The merge is shallow, so a change of `steps` must bring the whole list. The deselected indexes
  // are carried over unchanged.
  const changePlan = (changes: Partial<AiPlanResult>) => setProposal({ plan: { ...plan!, ...changes }, excluded })
  // Replaces one step and keeps the order and the length of the list, so `excluded` still fits.
  const changeStep = (at: number, changes: Partial<WorkoutStepInput>) =>
    changePlan({ steps: plan!.steps.map((step, place) => (place === at ? { ...step, ...changes } : step)) })
  // With [0, 2], toggling 2 gives [0] and toggling 1 gives [0, 2, 1]. The order doesn't matter,
  // but an index must not occur twice, because the number of selected steps is computed from the
  // length.
  const toggle = (at: number) =>
    setProposal({
      plan: plan!,
      excluded: excluded.includes(at) ? excluded.filter((each) => each !== at) : [...excluded, at],
    })

  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent className="flex flex-col overflow-hidden">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Sparkles size={18} aria-hidden className="text-primary" />
            AI 编排动作
          </DialogTitle>
          <DialogDescription>描述训练目标与时长，AI 生成一套可编辑的动作草案。</DialogDescription>
        </DialogHeader>
        <div className="grid gap-3">
          <Input
            aria-label="训练需求"
            value={prompt}
            placeholder="如：艺术体操 45 分钟 11 个动作，含柔韧和核心"
            onChange={({ target }) => setPrompt(target.value)}
            onKeyDown={(event: KeyboardEvent) => event.key === 'Enter' && ask()}
          />
          <Button variant={plan ? 'secondary' : 'default'} busy={isBusy} onClick={ask}>
            {isBusy ? '生成中...' : '生成草案'}
          </Button>
        </div>
        <div className="-mx-6 min-h-0 overflow-y-auto px-6">
          {plan && (
            <div className="grid grid-cols-1 gap-3">
              <Label htmlFor="ai-plan-title">课程名称</Label>
              <Input
                id="ai-plan-title"
                value={plan.title}
                onChange={({ target }) => changePlan({ title: target.value })}
              />
              <p className="flex justify-between gap-3 text-xs text-muted-foreground tabular-nums">
                <span>共 {plan.steps.length} 个动作（点击可取消勾选）</span>
                <span>已选 {plan.steps.length - excluded.length}</span>
              </p>
              <ol>
                {plan.steps.map((step, at) => (
                  <ProposedStep
                    // The steps have no ids. Their positions are stable, because the list is only replaced as a whole.
                    key={`${at} ${step.title}`}
                    step={step}
                    place={at + 1}
                    isIncluded={!excluded.includes(at)}
                    onToggle={() => toggle(at)}
                    onChange={(changes) => changeStep(at, changes)}
                  />
                ))}
              </ol>
            </div>
          )}
        </div>
        <DialogFooter>
          <Button variant="secondary" onClick={close}>
            取消
          </Button>
          <Button disabled={!plan} variant={plan ? 'default' : 'secondary'} onClick={apply}>
            应用到课程
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * `place` counts from 1 and is only displayed. The callbacks are already bound to the index of the
 * step.
 */
interface ProposedStepProps {
  step: WorkoutStepInput
  place: number
  isIncluded: boolean
  onToggle: () => void
  onChange: (changes: Partial<WorkoutStepInput>) => void
}

/**
 * A deselected step is greyed and struck through, but its fields can still be edited.
 */
function ProposedStep({ step, place, isIncluded, onToggle, onChange }: ProposedStepProps) {
  // `durationSeconds` has two meanings: the time for one repetition if `type` is 'reps', and
  // otherwise the time for the whole step. The fallbacks below, such as 3 seconds for a
  // repetition, are only passed to the fields. The step itself gets a value when a field reports a
  // change.
  const { type, title, instruction, durationSeconds, reps, sets, restSeconds } = step
  // Shared by the number fields below, so that their limits stay the same.
  const field = { min: 1, max: 999_999, whenEmpty: 1 }
  return (
    <li className="flex gap-3 border-t border-border py-3">
      <Checkbox checked={isIncluded} aria-label={isIncluded ? '取消' : '选择'} onCheckedChange={onToggle} />
      <div className={cn('grid min-w-0 grow grid-cols-1 gap-1.5', !isIncluded && 'text-muted-foreground line-through')}>
        <p className="flex items-center gap-2">
          <b className="truncate font-semibold">
            {place}. {title}
          </b>
          <KindTag>{type === 'reps' ? '次数' : '时长'}</KindTag>
        </p>
        {instruction && <p className="line-clamp-2 text-xs text-muted-foreground">{instruction}</p>}
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 text-sm text-muted-foreground tabular-nums">
          {type === 'reps' ? (
            <>
              次数
              <ClampedNumberField
                {...field}
                label={`${title}次数`}
                value={reps ?? 0}
                suffix="个"
                onChange={(value) => onChange({ reps: value })}
              />
              每
              <ClampedNumberField
                {...field}
                label={`${title}每次秒数`}
                value={durationSeconds ?? 3}
                suffix="秒 1 次"
                onChange={(value) => onChange({ durationSeconds: value })}
              />
            </>
          ) : (
            <>
              时长
              <ClampedNumberField
                {...field}
                label={`${title}时长`}
                value={durationSeconds ?? 0}
                suffix="秒"
                onChange={(value) => onChange({ durationSeconds: value })}
              />
            </>
          )}
          {sets > 1 && <span>{sets} 组</span>}
          <span>休息 {restSeconds ?? 0}s</span>
        </div>
      </div>
    </li>
  )
}
