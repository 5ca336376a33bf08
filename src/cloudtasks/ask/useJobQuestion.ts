import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { clearChatDraft, restoreFailedText, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { readJsonDraft } from '@/chat/engine/drafts/readJsonDraft'
import { messageOf } from '@/core/text/messageOf'
import type { JobQuestion, JobQuestionAnswer, PendingQuestion } from '@/services/jobQuestions'
import { focusedField } from '@/ui/layout/focusedField'
import {
  buildQuestionAnswers,
  countMissingAnswers,
  initialQuestionDrafts,
  questionDraftKey,
  summarizeQuestionAnswers,
  type QuestionAnswerDraft,
  type QuestionAnswerSummary,
  type QuestionDrafts,
} from './questionAnswers'

/** "inline": the questions are unanswered and the sheet is closed. A card in the conversation opens it. */
type QuestionSheetPhase = 'idle' | 'open' | 'inline' | 'submitting' | 'confirmed'

export interface QuestionConfirmation {
  requestId: string
  items: QuestionAnswerSummary[]
}

interface Asked {
  requestId?: string
  questions: readonly JobQuestion[]
  drafts: QuestionDrafts
  phase: QuestionSheetPhase
  /** The submitted answers, which are shown until the next questions arrive. */
  confirmed?: QuestionConfirmation
  error?: string
}

interface JobQuestionOptions {
  pendingQuestion?: PendingQuestion | null
  /** Whether the conversation is visible. Only then may the sheet open by itself. */
  isEnabled?: boolean
  answer: (requestId: string, answers: JobQuestionAnswer[]) => Promise<unknown>
  onAnswered: () => void
  /** The draft key of the conversation's composer. */
  composerKey: string
  /** The word before "继续执行" in the texts: "任务" for a task, "本轮" for a turn of a project's conversation. */
  what?: '任务' | '本轮'
}

const OPENS_AFTER_MS = 250

const isAnswered = ({ phase }: Asked): boolean => phase === 'submitting' || phase === 'confirmed'

/** The answers that the user has written, without those that were only chosen. */
const writtenIn = ({ questions, drafts }: Asked): string =>
  buildQuestionAnswers(questions, drafts)
    .flatMap(({ custom }) => custom ?? [])
    .join('\n')

const begin = (pending?: PendingQuestion | null): Asked => ({
  requestId: pending?.requestId,
  questions: pending?.questions ?? [],
  drafts:
    readJsonDraft<QuestionDrafts>(questionDraftKey(pending?.requestId)) ??
    initialQuestionDrafts(pending?.questions ?? []),
  phase: 'idle',
})

function isWriting(): boolean {
  const field = focusedField()
  const text =
    field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement ? field.value : field?.textContent
  return !!text?.trim()
}

export type JobQuestionState = ReturnType<typeof useJobQuestion>

/** Manages the questions that an agent has asked, and the user's answers to them. */
export function useJobQuestion(options: JobQuestionOptions) {
  const { pendingQuestion, isEnabled = true, answer, onAnswered, composerKey, what = '任务' } = options
  const [asked, setAsked] = useState(() => begin(pendingQuestion))
  const requestId = pendingQuestion?.requestId
  // The agent may continue, and `pendingQuestion` disappear, before the submit request returns. The state isn't reset
  // then, so that the submitted answers stay visible.
  if (requestId !== asked.requestId && (requestId || !isAnswered(asked))) setAsked(begin(pendingQuestion))

  // If another device has answered, or the agent has gone on without answers, the questions disappear. What the user has
  // written then moves into the composer.
  const latest = useRef(asked)
  useEffect(() => {
    const before = latest.current
    latest.current = asked
    if (before.requestId === asked.requestId || isAnswered(before)) return
    const written = writtenIn(before)
    if (!written) return
    clearChatDraft(questionDraftKey(before.requestId))
    void restoreFailedText(composerKey, written)
    toast.info('问题已不再等待回答，你写的内容在输入框里')
  }, [asked, composerKey])

  const { questions, drafts, phase, confirmed, error } = asked
  const opened = useRef(new Set<string>())
  const isSubmitting = useRef(false)
  const hasQuestions = questions.length > 0
  useEffect(() => {
    if (!isEnabled || !requestId || !hasQuestions || opened.current.has(requestId)) return undefined
    const timer = setTimeout(() => {
      opened.current.add(requestId)
      // The sheet stays closed while the user is typing. Otherwise their next press on "发送" could submit the
      // preselected answers unread.
      const phase = isWriting() ? 'inline' : 'open'
      setAsked((known) => (known.requestId === requestId && known.phase === 'idle' ? { ...known, phase } : known))
    }, OPENS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [isEnabled, requestId, hasQuestions])

  /** Changes the state, unless newer questions have arrived meanwhile. */
  const change = (changes: Partial<Asked>) =>
    setAsked((known) => (known.requestId === requestId ? { ...known, ...changes } : known))

  const submit = async () => {
    if (!requestId || isSubmitting.current || phase === 'confirmed' || countMissingAnswers(questions, drafts)) return
    isSubmitting.current = true
    change({ phase: 'submitting', error: undefined })
    const answers = buildQuestionAnswers(questions, drafts)
    try {
      await answer(requestId, answers)
      clearChatDraft(questionDraftKey(requestId))
      change({ phase: 'confirmed', confirmed: { requestId, items: summarizeQuestionAnswers(questions, answers) } })
      toast.success(`已提交，${what}继续执行`)
      onAnswered()
    } catch (failure) {
      const reason = messageOf(failure, '提交失败，请重试')
      change({ phase: 'open', error: reason })
      toast.error(reason)
    } finally {
      isSubmitting.current = false
    }
  }

  return {
    questions,
    /** The agent is waiting for answers that haven't been accepted yet. */
    isWaiting: !!asked.requestId && phase !== 'confirmed',
    confirmed,
    error,
    isSubmitting: phase === 'submitting',
    open: () => {
      if (requestId && phase !== 'confirmed' && phase !== 'submitting') change({ phase: 'open', error: undefined })
    },
    /**
     * Props for `QuestionSheet`. The page must render it outside of its panels, because a sheet inside a hidden panel
     * closes at once.
     */
    sheet: {
      open: phase === 'open' || phase === 'submitting',
      onClose: () => phase === 'open' && change({ phase: 'inline' }),
      what,
      questions,
      drafts,
      onChange(id: string, draft: QuestionAnswerDraft) {
        const changed = { ...drafts, [id]: draft }
        if (requestId) saveChatDraft(questionDraftKey(requestId), JSON.stringify(changed))
        setAsked((known) => ({ ...known, drafts: changed }))
      },
      isSubmitting: phase === 'submitting',
      error,
      onSubmit: () => void submit(),
    },
  }
}
