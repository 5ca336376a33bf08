import { useEffect, useRef } from 'react'
import type { JobQuestion } from '@/services/jobQuestions'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import {
  countMissingAnswers,
  draftOf,
  isQuestionAnswerMissing,
  type QuestionAnswerDraft,
  type QuestionDrafts,
} from './questionAnswers'
import { QuestionCard } from './QuestionCard'

interface QuestionSheetProps {
  open: boolean
  onClose: () => void
  questions: readonly JobQuestion[]
  drafts: QuestionDrafts
  onChange: (questionId: string, draft: QuestionAnswerDraft) => void
  /** The answers are being sent. The sheet can't be closed meanwhile. */
  isSubmitting: boolean
  /** Why the last submission failed. */
  error?: string
  onSubmit: () => void
  ariaLabel?: string
  /** The word before "继续执行" in the subtitle: "任务" for a task, "本轮" for a turn of a project's conversation. */
  what?: '任务' | '本轮'
}

const FOCUS_AFTER_MS = 60

/** The sheet in which the user answers an agent's questions. */
export function QuestionSheet({ open, onClose, ariaLabel = '需要你确认', what = '任务', ...form }: QuestionSheetProps) {
  const { questions, drafts, isSubmitting, error, onSubmit } = form
  const missing = countMissingAnswers(questions, drafts)
  return (
    <BottomSheet
      open={open}
      isBusy={isSubmitting}
      onClose={onClose}
      title={questions.length ? `需要你确认 · ${questions.length} 个问题` : '需要你确认'}
      subtitle={`确认后${what}继续执行`}
      ariaLabel={ariaLabel}
      className="max-h-[86dvh]"
      footer={
        <div className="grid min-w-0 flex-1 gap-2">
          {error && (
            <p role="alert" className="text-xs text-destructive">
              {error}
            </p>
          )}
          <p aria-live="polite" className="text-xs text-warning empty:hidden">
            {missing > 0 && `还差 ${missing} 个必填问题`}
          </p>
          <Button disabled={missing > 0} busy={isSubmitting} onClick={onSubmit}>
            {isSubmitting ? '提交中…' : '确认并继续执行'}
          </Button>
        </div>
      }
    >
      <Questions {...form} />
    </BottomSheet>
  )
}

function Questions({ questions, drafts, onChange }: Pick<QuestionSheetProps, 'questions' | 'drafts' | 'onChange'>) {
  const list = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const timer = setTimeout(() => list.current?.querySelector('textarea')?.focus(), FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div ref={list} className="grid gap-4">
      {questions.map((question, index) => {
        const draft = draftOf(drafts, question)
        return (
          <QuestionCard
            key={question.id}
            question={question}
            index={index}
            total={questions.length}
            draft={draft}
            isMissing={isQuestionAnswerMissing(question, draft)}
            onChange={(next) => onChange(question.id, next)}
          />
        )
      })}
    </div>
  )
}
