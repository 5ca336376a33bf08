import { Check, CircleQuestionMark } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { CARD_RULE, CARD_STACK, CardHead } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useIsNewestQuestion } from '@/chat/cards/useIsNewestQuestion'
import { useDraftState } from '@/chat/engine/drafts/useDraftState'
import { messageOf } from '@/core/text/messageOf'
import type { JobQuestion, JobQuestionAnswer } from '@/services/jobQuestions'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { StatusBadge } from '@/ui/page/StatusBadge'
import {
  buildQuestionAnswers,
  initialQuestionDrafts,
  isRecommendedOption,
  questionDraftKey,
  stripRecommendedMark,
  titleOfQuestion,
} from '../ask/questionAnswers'
import { dispatchQuestionReanswered } from '../ask/questionReanswered'
import { QuestionSheet } from '../ask/QuestionSheet'

interface JobQuestionFields {
  id: string
  jobId: string
  status?: string
  questions?: JobQuestion[]
  answers?: JobQuestionAnswer[]
  /** The time of the answers, if they were given after the task had stopped waiting for them. */
  reansweredAt?: string | null
  /** Whether the server accepts an answer now. */
  canReanswer?: boolean
}

interface State {
  label: string
  about: string
  /** Why the questions can't be answered at the moment. */
  hint: string
}

const WAITING = { label: '待回答', about: '问题仍在等待你的回答', hint: '问题仍在等待回答，请先在弹窗里确认' }
const STATES: Readonly<Partial<Record<string, State>>> = {
  pending: WAITING,
  expired: { ...WAITING, about: '任务在等你回答，回答后继续执行', hint: '当前无法回答' },
  answered: {
    label: '已回答',
    about: '该问题已回答，任务已继续执行',
    hint: '该问题已回答，任务已继续执行',
  },
  canceled: { label: '已取消', about: '任务已结束，问题不再需要回答', hint: '任务已结束，无法回答' },
}
const UNKNOWN: State = { label: '状态未知', about: '提问已结束', hint: '当前无法回答' }

/** Questions that a task has stopped waiting for. The task continues as soon as they are answered here. */
export function JobQuestionCard({ card }: ChatCardProps<JobQuestionFields>) {
  const { id, jobId, status = '', questions = [], answers = [], ...rest } = card
  const { canReanswer = false } = rest
  const [given, setGiven] = useState<JobQuestionAnswer[]>()
  const [initial] = useState(() => initialQuestionDrafts(questions))
  const [drafts, setDrafts] = useDraftState(questionDraftKey(id), initial)
  const [isOpen, setIsOpen] = useState(false)
  const [error, setError] = useState<string>()
  const { isBusy, run } = useBusy()
  const { questionRef, isNewest } = useIsNewestQuestion()
  const isSettled = !!rest.reansweredAt || given !== undefined
  const state = STATES[status] ?? UNKNOWN
  const answerOf = (question: JobQuestion) => [...(given ?? []), ...answers].find((each) => each.id === question.id)

  const submit = async () => {
    setError(undefined)
    const sent = buildQuestionAnswers(questions, drafts)
    try {
      const answer = await RemoteJobsApi.reanswerQuestion(jobId, id, sent)
      setGiven(sent)
      setDrafts(initial)
      setIsOpen(false)
      toast.success('已确认，任务继续执行')
      dispatchQuestionReanswered({ jobId, requestId: id, newJobId: answer?.jobId ?? '' })
    } catch (failure) {
      const reason = messageOf(failure, '确认失败，请重试')
      setError(reason)
      toast.error(reason)
    }
  }

  return (
    <MessageCardShell inChat className={CARD_STACK}>
      <CardHead
        icon={
          <IconTile
            icon={isSettled ? Check : CircleQuestionMark}
            className={isSettled ? 'bg-success-soft text-success' : 'bg-fill text-primary'}
          />
        }
        title="任务中途提问"
        mark={
          <StatusBadge tone={isSettled ? 'good' : status === 'canceled' ? 'plain' : 'soft'}>
            {isSettled ? '已确认' : state.label}
          </StatusBadge>
        }
        line={isSettled ? '已按你的选择继续执行' : state.about}
      />
      {questions.map((question, index) => (
        <Asked
          key={question.id}
          question={question}
          number={index + 1}
          answer={answerOf(question)}
          isDone={isSettled || status === 'answered'}
        />
      ))}
      {!isSettled && (
        <div ref={canReanswer ? questionRef : undefined} className="grid gap-1.5">
          <Button
            size="sm"
            variant={canReanswer && isNewest ? 'default' : 'secondary'}
            disabled={!canReanswer}
            busy={isBusy}
            onClick={() => {
              setError(undefined)
              setIsOpen(true)
            }}
          >
            {!isBusy && <Check size={16} aria-hidden />}
            去确认
          </Button>
          {!canReanswer && <p className="text-center text-xs text-muted-foreground">{state.hint}</p>}
        </div>
      )}
      <QuestionSheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        ariaLabel="回答任务提问"
        questions={questions}
        drafts={drafts}
        onChange={(questionId, draft) => setDrafts({ ...drafts, [questionId]: draft })}
        isSubmitting={isBusy}
        error={error}
        onSubmit={() => void run(submit)}
      />
    </MessageCardShell>
  )
}

interface AskedProps {
  question: JobQuestion
  number: number
  answer?: JobQuestionAnswer
  isDone: boolean
}

function Asked({ question, number, answer, isDone }: AskedProps) {
  const isChosen = (label: string) => answer?.selected?.includes(label) ?? false
  const shown = (question.options ?? []).filter(({ label }) => !isDone || isChosen(label))
  return (
    <section className={cn(CARD_RULE, 'grid gap-1.5')}>
      <h4>
        {number}. {titleOfQuestion(question)}
      </h4>
      {!isDone && question.header?.trim() && (
        <p className="text-xs whitespace-pre-wrap text-muted-foreground">{question.question}</p>
      )}
      <ul className="flex flex-wrap gap-1.5 text-xs empty:hidden">
        {shown.map(({ label }) => (
          <li
            key={label}
            className={cn(
              'flex items-center gap-1 rounded-full px-2.5 py-1',
              isChosen(label) ? 'bg-primary-soft' : 'bg-fill text-muted-foreground',
            )}
          >
            {isChosen(label) && <Check size={14} aria-hidden className="shrink-0 text-primary" />}
            {stripRecommendedMark(label)}
            {isRecommendedOption(label) && ' · 推荐'}
          </li>
        ))}
      </ul>
      {isDone && !shown.length && <p className="text-xs text-muted-foreground">已记录回答</p>}
    </section>
  )
}
