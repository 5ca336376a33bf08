import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import type { JobQuestion } from '@/services/jobQuestions'
import { cn } from '@/ui/cn'
import { Textarea } from '@/ui/form/Textarea'
import { StatusBadge } from '@/ui/page/StatusBadge'
import {
  chooseOption,
  chooseOther,
  defaultQuestionOption,
  isFreeText,
  isRecommendedOption,
  MAX_CUSTOM_ANSWER_LENGTH,
  questionAnswerHint,
  stripRecommendedMark,
  titleOfQuestion,
  writeCustom,
  type QuestionAnswerDraft,
} from './questionAnswers'

interface QuestionCardProps {
  question: JobQuestion
  /** Position among the questions, starting at 0. */
  index: number
  total: number
  draft: QuestionAnswerDraft
  isMissing: boolean
  onChange: (draft: QuestionAnswerDraft) => void
}

/** One question with its options or its text field. */
export function QuestionCard({ question, index, total, draft, isMissing, onChange }: QuestionCardProps) {
  const { id, options = [], multi_select: isMultiple = false } = question
  const title = titleOfQuestion(question)
  const recommended = defaultQuestionOption(question)?.label
  const group = { name: `remote-job-question-${id}`, isMultiple }
  const custom = { value: draft.custom, onChange: (text: string) => onChange(writeCustom(draft, text)) }
  return (
    <section aria-label={title} className="grid gap-2.5 not-first:border-t not-first:border-border not-first:pt-4">
      <header className="flex items-center gap-2">
        <StatusBadge>
          {index + 1}/{total}
        </StatusBadge>
        <h3 className={cn('truncate font-semibold', isMissing && 'text-warning')}>{title}</h3>
        {!isFreeText(question) && (
          <span aria-hidden className="-ml-1 text-destructive">
            *
          </span>
        )}
        <span className={cn('ml-auto shrink-0 text-xs', isMissing ? 'text-warning' : 'text-muted-foreground')}>
          {questionAnswerHint(question)}
        </span>
      </header>
      <p className="text-sm whitespace-pre-wrap text-muted-foreground">{question.question}</p>
      {isFreeText(question) ? (
        <QuestionFreeTextField label={`回答：${title}`} placeholder="选填，可留空；最多 300 字" {...custom} />
      ) : (
        <>
          {options.map(({ label, description }) => (
            <Option
              key={label}
              {...group}
              value={label}
              isChosen={draft.selected.includes(label)}
              onChoose={() => onChange(chooseOption(question, draft, label))}
            >
              <span className="flex flex-wrap items-center gap-x-2">
                {stripRecommendedMark(label)}
                {(isRecommendedOption(label) || label === recommended) && (
                  <span className="text-xs text-primary">推荐</span>
                )}
              </span>
              {description && <span className="block text-xs text-muted-foreground">{description}</span>}
            </Option>
          ))}
          <Option
            {...group}
            value="__other__"
            isChosen={draft.other}
            onChoose={() => onChange(chooseOther(question, draft, isMultiple ? !draft.other : true))}
          >
            {isMultiple ? '其他（可与上面并存）' : '其他'}
          </Option>
          {draft.other && (
            <QuestionFreeTextField label={`其他回答：${title}`} placeholder="写下你的回答；最多 300 字" {...custom} />
          )}
        </>
      )}
    </section>
  )
}

interface OptionProps {
  name: string
  isMultiple: boolean
  value: string
  isChosen: boolean
  onChoose: () => void
  children: ReactNode
}

const Option = ({ name, isMultiple, value, isChosen, onChoose, children }: OptionProps) => (
  <label
    className={cn(
      'flex min-h-touch cursor-pointer items-center gap-3 rounded-control border px-3 py-2 text-sm has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-ring',
      isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
    )}
  >
    <input
      type={isMultiple ? 'checkbox' : 'radio'}
      name={name}
      value={value}
      checked={isChosen}
      onChange={onChoose}
      className="sr-only"
    />
    <span
      aria-hidden
      className={cn(
        'grid size-5 shrink-0 place-items-center border-[1.5px] text-primary',
        isMultiple ? 'rounded-[.375rem]' : 'rounded-full',
        isChosen ? 'border-primary' : 'border-input',
      )}
    >
      {isChosen &&
        (isMultiple ? <Check size={14} strokeWidth={2.75} /> : <i className="size-2.5 rounded-full bg-primary" />)}
    </span>
    <span className="min-w-0 wrap-anywhere">{children}</span>
  </label>
)

interface QuestionFreeTextFieldProps {
  label: string
  placeholder: string
  value: string
  onChange: (text: string) => void
}

const QuestionFreeTextField = ({ label, placeholder, value, onChange }: QuestionFreeTextFieldProps) => (
  <div className="grid gap-1">
    <Textarea
      aria-label={label}
      rows={2}
      maxLength={MAX_CUSTOM_ANSWER_LENGTH}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      // Otherwise the on-screen keyboard of a phone would cover the field.
      onFocus={({ target }) => target.scrollIntoView({ block: 'center' })}
    />
    <span className="justify-self-end text-2xs text-muted-foreground tabular-nums">
      {value.length}/{MAX_CUSTOM_ANSWER_LENGTH}
    </span>
  </div>
)
