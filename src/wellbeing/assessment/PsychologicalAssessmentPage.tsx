/*
 * Reads the questionnaire type from the address, loads its questions and replaces the form with
 * the result once a submission succeeds. The answers are kept here as a draft per type and handed
 * to the form together with their setter, whereas the result is plain component state.
 */
import { useState } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter'
import { useDraftState } from '@/chat/engine/drafts/useDraftState'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import {
  fetchAssessmentQuestions,
  submitAssessment,
  type AssessmentAnswers,
  type AssessmentResult,
} from './assessmentApi'
import { AssessmentResultView } from './AssessmentResultView'
import { Questionnaire } from './Questionnaire'

const DISCLAIMER = '此量表仅供参考，不能替代专业诊断。如有需要，请咨询专业心理健康服务。'

const ASSESSMENT_META: Partial<Record<string, { title: string; disclaimer?: string }>> = {
  phq9: { title: 'PHQ-9 抑郁自评量表', disclaimer: DISCLAIMER },
  gad7: { title: 'GAD-7 焦虑自评量表', disclaimer: DISCLAIMER },
}
/**
 * A shared constant, so the default is the same object on each render. It also serves to empty the
 * draft.
 */
const NO_ANSWERS: AssessmentAnswers = {}
const UNKNOWN = { title: '心理评估' }

/** A standard questionnaire and its result. The address says which one: `?type=phq9`. */
export function PsychologicalAssessmentPage() {
  // `||` rather than `??`, so that an empty `?type=` also opens `phq9`.
  const type = new URLSearchParams(useSearch()).get('type') || 'phq9'
  // The key remounts everything when the type changes. Otherwise the result and the current
  // question of one questionnaire would carry over to the next.
  return <Assessment key={type} type={type} />
}

function Assessment({ type }: { type: string }) {
  const questions = useLocalFirstQuery({
    key: ['assessment', 'questions', { type }],
    schema: 1,
    fetcher: () => fetchAssessmentQuestions(type),
    policy: { ttlMs: 24 * 3600_000 },
  })
  const [answers, setAnswers] = useDraftState(`assessment:${type}`, NO_ANSWERS)
  const [result, setResult] = useState<AssessmentResult>()
  const isOnView = useIsOnView()
  // Has to stay below the hooks, whose number must not change between renders.
  if (result) return <AssessmentResultView result={result} />
  // Looks at own keys only. A type such as `constructor` would otherwise find an inherited member
  // instead of the general title.
  return (
    <Questionnaire
      {...(Object.keys(ASSESSMENT_META).includes(type) ? ASSESSMENT_META[type]! : UNKNOWN)}
      questions={questions}
      answers={answers}
      onAnswer={setAnswers}
      onSubmit={async () => {
        // Catching the failure here lets the promise resolve, which the form needs to become
        // usable again. The draft is untouched in that case.
        try {
          setResult(await submitAssessment(type, answers))
          // A user who has left the page hasn't seen the result, and needs the answers to submit them again.
          if (isOnView.current) setAnswers(NO_ANSWERS)
        } catch (failure) {
          appLogger.error('[Assessment] Failed to submit assessment', { error: failureText(failure) })
          toast.error('提交失败，请重试')
        }
      }}
    />
  )
}
