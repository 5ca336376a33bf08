/*
 * Leads the user through the questions one at a time, from loading to submission. The parent owns
 * the answers and the sending, while this component keeps just the current position and whether a
 * submission is running. Choosing an option passes a new set of answers up, and it comes back down
 * as a prop, which marks the option and unlocks the next step. If there is no question to show
 * after loading, an error with a retry button takes its place.
 */
import { Check } from 'lucide-react'
import { useId, useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import { Button } from '@/ui/form/Button'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { Spinner } from '@/ui/page/Spinner'
import type { AssessmentAnswers, AssessmentQuestion } from './assessmentApi'

interface QuestionnaireProps {
  /** The answers given so far. The questionnaire opens at the last answered question. */
  answers: AssessmentAnswers
  /**
   * Receives the complete new set of answers, not only the changed one.
   */
  onAnswer: (answers: AssessmentAnswers) => void
  title: string
  disclaimer?: string
  questions: LocalFirstQueryState<AssessmentQuestion[]>
  /** Must also resolve if sending fails, and show the error itself. Otherwise the form would stay disabled. */
  onSubmit: () => Promise<void>
}

export function Questionnaire(props: QuestionnaireProps) {
  const { title, disclaimer, questions: query, answers, onAnswer, onSubmit } = props
  // The number of answers gives the position, because a question must be answered before the next
  // one opens. Three answers open index 2, the third question, and none gives -1, which is raised
  // to 0. The function runs on the first render only, so later answers don't move the user.
  const [index, setIndex] = useState(() => Math.max(0, Object.keys(answers).length - 1))
  const [isSubmitting, setSubmitting] = useState(false)
  const questions = query.data ?? []
  const question = questions[index]
  // Compares with `undefined`, because an option may have the value 0, which is an answer too.
  const isAnswered = !!question && answers[question.id] !== undefined
  // Without questions this is true (0 >= -1), so the submit button shows, but it stays disabled
  // because nothing is answered.
  const isLast = index >= questions.length - 1

  // There is no `finally`: the buttons are released only if `onSubmit` resolves, hence the rule on
  // that prop.
  const submit = async () => {
    setSubmitting(true)
    await onSubmit()
    setSubmitting(false)
  }
  // Shared by the mobile and the desktop header, so that both have the same title and back action.
  const bar = { title, sticky: true, onBack: () => navigateBack(appRouter) }
  // Stays undefined until there is a question, which also leaves out the second row of the desktop
  // header.
  const progress = question && <Progress at={index + 1} of={questions.length} />
  // On small screens the progress takes the place of the title bar as soon as a question is there.
  // While loading or after an error the normal bar with its back button is shown. The answers are
  // copied before one is replaced, as their type is read-only, and changing an earlier answer
  // keeps the later ones.
  return (
    <PageLayout
      fullHeight
      header={
        <>
          {question ? (
            <div className="px-gutter pt-[calc(var(--safe-area-top)+.875rem)] md:hidden">{progress}</div>
          ) : (
            <MobilePageHeader {...bar} />
          )}
          <DesktopPageHeader
            {...bar}
            titleAlign="start"
            secondRow={progress && <div className="pt-1 pb-3">{progress}</div>}
          />
        </>
      }
    >
      {query.isInitialLoading ? (
        <Spinner className="m-auto" />
      ) : (
        <div className="mx-auto flex w-full max-w-152 grow flex-col px-gutter pb-[calc(var(--safe-area-bottom)+.75rem)] md:grow-0 md:pb-10">
          {question ? (
            <Question
              key={question.id}
              question={question}
              chosen={answers[question.id]}
              isSubmitting={isSubmitting}
              onChoose={(value) => onAnswer({ ...answers, [question.id]: value })}
            />
          ) : (
            <div className="grid grow place-content-center">
              <ContentUnavailable
                failed="题目加载失败"
                failure={query.error}
                offline="联网后打开过一次，断网也能看到题目"
                onRetry={() => void query.refresh({ force: true })}
              />
            </div>
          )}
          <div className="mt-6 mb-4 flex gap-3">
            <Button variant="secondary" className="flex-1" disabled={index === 0} onClick={() => setIndex(index - 1)}>
              上一题
            </Button>
            {isLast ? (
              <Button className="flex-2" disabled={!isAnswered || isSubmitting} onClick={() => void submit()}>
                {isSubmitting ? '提交中...' : '提交评估'}
              </Button>
            ) : (
              <Button className="flex-2" disabled={!isAnswered} onClick={() => setIndex(index + 1)}>
                下一题
              </Button>
            )}
          </div>
          {disclaimer && (
            <p className="text-center text-xs text-balance wrap-anywhere break-keep text-muted-foreground">
              {disclaimer}
            </p>
          )}
        </div>
      )}
    </PageLayout>
  )
}

/**
 * `at` counts from 1, so the bar is never empty: question 3 of 7 fills about 43%, and the last one
 * fills it completely.
 */
const Progress = ({ at, of }: { at: number; of: number }) => (
  <div className="grid gap-2 text-xs text-muted-foreground tabular-nums">
    <ProgressBar value={(at / of) * 100} ariaLabel="答题进度" className="h-1" />
    <p>{`第 ${at} 题，共 ${of} 题`}</p>
  </div>
)

interface QuestionProps {
  question: AssessmentQuestion
  /**
   * Undefined until the question is answered, and then no option is marked.
   */
  chosen: number | undefined
  /**
   * Makes the options inert during a submission, so that the answers on screen remain the ones
   * that were sent.
   */
  isSubmitting: boolean
  onChoose: (value: number) => void
}

/** The question takes up the free space, so the options and buttons stay in place, however long its text is. */
function Question({ question, chosen, isSubmitting, onChoose }: QuestionProps) {
  // Links the radio group to the heading, so that screen readers announce the question as the
  // group's name.
  const id = useId()
  return (
    <>
      <div className="grid grow place-content-center px-2 py-4 text-center md:h-60 md:grow-0">
        <h2
          id={id}
          className="text-xl leading-7.5 font-semibold text-balance wrap-anywhere break-keep md:text-2xl md:leading-9"
        >
          {question.text}
        </h2>
      </div>
      <div inert={isSubmitting} role="radiogroup" aria-labelledby={id} className="grid gap-2">
        {question.options.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            role="radio"
            aria-checked={chosen === value}
            onClick={() => onChoose(value)}
            className="ui-control flex min-h-14 items-center justify-between rounded-control border border-transparent bg-fill px-4.5 text-left hover:bg-fill-hover aria-checked:border-primary-line aria-checked:bg-primary-soft aria-checked:font-semibold"
          >
            {label}
            {chosen === value && <Check size={20} aria-hidden className="text-primary" />}
          </button>
        ))}
      </div>
    </>
  )
}
