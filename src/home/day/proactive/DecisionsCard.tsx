/*
 * Shows up to two undecided proposals, a row for each choice made here, and a button to go on with
 * the last topic. A click in `Question` runs `choose`, which sends the option and turns the reply
 * into an `Outcome` in local state. That entry hides the proposal at once and feeds its result
 * row. `undo` takes the entry out again after the server has agreed. Both share `sending`, so
 * clicks are ignored while a request is known to run, and both report to the parent through
 * `onChanged`.
 */
import { ArrowRight, Sparkles, Undo2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { resolveLegacyRoute } from '@/core/navigation/chatLinks'
import { navigateInApp, toInAppPath } from '@/core/navigation/inAppPath'
import { TrackingApi, type ProactiveDecision, type ProactiveInbox } from '@/services/TrackingApi'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Spinner } from '@/ui/page/Spinner'
import { DayCard } from '../DayCard'

/**
 * The limit applies after decided proposals are filtered out, so the next one moves up. With three
 * undecided proposals, the first two are shown; once one is answered, the third takes the free
 * place.
 */
const SHOWN = 2

/** What the assistant has done after the user's choice. */
interface Outcome {
  /**
   * The id of the decision, not of the outcome. It hides the decision, finds the entry to remove
   * on undo and is the key of the row.
   */
  id: string
  message: string
  /**
   * Undo takes precedence in the row: if this is true, the row has no link, even if there is a
   * `path`. The toast still offers the link.
   */
  isUndoable: boolean
  /** The path of a page in this app. */
  path?: string
}

interface DecisionsCardProps extends ProactiveInbox {
  /**
   * Called after a choice, whether it succeeded or failed, and after a successful undo.
   */
  onChanged: () => void
}

/** Decisions that the assistant proposes by itself, each with its options as buttons. */
export function DecisionsCard({ decisions, episode, onChanged }: DecisionsCardProps) {
  // Starts empty on each mount. Choices from an earlier visit are recognised by `chosenOptionId`
  // instead.
  const [outcomes, setOutcomes] = useState<readonly Outcome[]>([])
  // The id of the decision whose choice or undo is being sent, or undefined when nothing is being
  // sent.
  const [sending, setSending] = useState<string>()
  // Filtering has to come before the cut. If the first of four decisions is decided and the second
  // has no options, the third and fourth are shown; cutting first would show nothing.
  const open = decisions
    .filter(({ id, chosenOptionId, options }) => {
      // `chosenOptionId` comes with the loaded data, while `outcomes` covers the time until the
      // parent has loaded them again. Without the second test, an answered question would stay on
      // screen in between.
      const isDecided = !!chosenOptionId || outcomes.some((outcome) => outcome.id === id)
      // A decision with missing or empty options would be a question without buttons, so it is
      // left out.
      return !isDecided && !!options?.length
    })
    .slice(0, SHOWN)
  // The comparison with `false` is strict on purpose of the missing case: without an episode the
  // value is undefined, and no button is offered.
  const canFollowUp = episode?.followUpUsed === false
  // The hooks are above this return because React needs them to run in the same order on every
  // render.
  if (!open.length && !canFollowUp) return null

  const choose = async (id: string, optionId: string) => {
    // Applies to all questions and undo buttons, although only the question being sent has its
    // buttons disabled.
    if (sending) return
    setSending(id)
    try {
      const { execution } = await TrackingApi.chooseDecision(id, optionId)
      // `||` also replaces an empty message, which would otherwise give a blank toast and a blank
      // row.
      const message = execution?.message || '已记下你的选择'
      // The link may be from an earlier release, so it is converted. Links that lead out of the app are ignored.
      const target = toInAppPath(execution?.deepLink)
      // Stays undefined if there is no usable link. The toast then has no action and the row no
      // link button.
      const path = target ? resolveLegacyRoute(target) : undefined
      // Appends to the newest list, not to the one from the render in which the user clicked,
      // because the request took time. Without an `execution` the choice counts as not undoable.
      setOutcomes((known) => [...known, { id, message, isUndoable: execution?.undoable ?? false, path }])
      toast.success(message, path ? { action: { label: '继续', onClick: () => navigateInApp(path) } } : undefined)
      onChanged()
    } catch (failure) {
      toast.error(outcomeText(failure, '选择失败，请稍后重试'))
      // Loads the decisions again: the choice may have been saved although the response was lost, or another device may
      // have decided already.
      onChanged()
    } finally {
      // Runs after success and failure alike. If it were skipped, `sending` would keep blocking
      // further choices and undos.
      setSending(undefined)
    }
  }
  const undo = async (id: string) => {
    if (sending) return
    setSending(id)
    try {
      const { message } = await TrackingApi.undoDecision(id)
      // The entry goes only after the server has accepted the undo; on failure the row stays and
      // can be tried again. The question returns as soon as the loaded decision has no
      // `chosenOptionId` either.
      setOutcomes((known) => known.filter((outcome) => outcome.id !== id))
      toast.success(message)
      onChanged()
    } catch (failure) {
      toast.error(outcomeText(failure, '撤销失败，请稍后重试'))
    } finally {
      setSending(undefined)
    }
  }

  return (
    <DayCard icon={Sparkles} title="现在可以这样选" count={open.length}>
      <div className="@container grid grid-cols-1 gap-3">
        {open.length > 0 && (
          <div className="grid auto-cols-fr gap-3 @2xl:grid-flow-col @2xl:gap-6">
            {open.map((decision) => (
              <Question
                key={decision.id}
                decision={decision}
                isSending={sending === decision.id}
                onChoose={(optionId) => void choose(decision.id, optionId)}
              />
            ))}
          </div>
        )}
        {outcomes.map(({ id, message, isUndoable, path }) => (
          <div key={id} className="flex items-center gap-3 border-t border-border pt-3 text-muted-foreground">
            <p className="min-w-0 grow truncate">{message}</p>
            {isUndoable ? (
              <LineButton onClick={() => void undo(id)}>
                <Undo2 size={14} aria-hidden />
                撤销
              </LineButton>
            ) : (
              path && (
                <LineButton onClick={() => navigateInApp(path)}>
                  继续
                  <ArrowRight size={14} aria-hidden />
                </LineButton>
              )
            )}
          </div>
        ))}
        {canFollowUp && (
          <button
            type="button"
            onClick={() => launchAssistantPrompt('我想继续聊聊刚才那条建议')}
            className={cn(
              TOUCH_AREA,
              'flex items-center justify-between text-muted-foreground hover:text-foreground',
              (open.length > 0 || outcomes.length > 0) && 'border-t border-border pt-3',
            )}
          >
            继续刚才的话题
            <ArrowRight size={16} aria-hidden />
          </button>
        )}
      </div>
    </DayCard>
  )
}

interface QuestionProps {
  decision: ProactiveDecision
  isSending: boolean
  /**
   * Gets only the option's id. The card adds the id of the decision.
   */
  onChoose: (optionId: string) => void
}

/**
 * `isSending` covers the whole question, so all its options are disabled together and each shows a
 * spinner, in place of the recommended label if it has one.
 */
const Question = ({ decision: { whyNow, options = [] }, isSending, onChoose }: QuestionProps) => (
  <section className="min-w-0 border-border not-first:border-t not-first:pt-3 @2xl:not-first:border-t-0 @2xl:not-first:pt-0">
    <h3 className="mb-2">{whyNow || '有一条新的主动建议'}</h3>
    <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2">
      {options.map(({ id, label, reason, impact, recommended }) => (
        <button
          key={id}
          type="button"
          disabled={isSending}
          aria-busy={isSending}
          onClick={() => onChoose(id)}
          className={cn(
            'ui-control ui-pressable flex flex-col gap-0.5 rounded-inner border px-3 py-2.5 text-left text-xs text-muted-foreground',
            recommended ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
          )}
        >
          <span className="flex w-full items-baseline justify-between gap-2">
            <b className="min-w-0 text-sm font-semibold text-foreground">{label}</b>
            {isSending ? <Spinner /> : recommended && <span className="shrink-0">推荐</span>}
          </span>
          <span>{reason}</span>
          {impact && (
            <span className="flex gap-1">
              <ArrowRight size={14} aria-hidden className="mt-0.5 shrink-0" />
              {impact}
            </span>
          )}
        </button>
      ))}
    </div>
  </section>
)

/**
 * `shrink-0` keeps the button at full width while the message beside it is truncated.
 */
const LineButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <button
    type="button"
    onClick={onClick}
    className={cn(TOUCH_AREA, 'flex shrink-0 items-center gap-1 text-foreground')}
  >
    {children}
  </button>
)
