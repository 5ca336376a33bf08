import { useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { AiApi, type RecommendQuestion, type TodoRecommendation } from '@/services/AiApi'

/** The option that stands for an answer in the user's own words. */
export const OTHER = 'other'

interface QuestionAnswer {
  questionId: string
  value: string
  customText: string
  questionText: string
  optionLabel: string
}

interface RecommendationState {
  /** What the sentences are for; it goes with every request. */
  mode: string
  questions: readonly RecommendQuestion[]
  /** By question, in the order in which they were first answered. */
  questionAnswers: Readonly<Record<string, QuestionAnswer>>
  currentQuestionIndex: number
  customInput: string
  showQuestionnaire: boolean
  isGeneratingQuestions: boolean
  isGeneratingTodos: boolean
  recommendations: readonly TodoRecommendation[]
  /** Places in the list of recommendations. */
  selectedRecs: ReadonlySet<number>
  isCreatingRecs: boolean
}

const NO_QUESTIONS = { questions: [], questionAnswers: {}, currentQuestionIndex: 0, customInput: '' }
const NOT_BUSY = { isGeneratingQuestions: false, isGeneratingTodos: false }
const NO_RECOMMENDATIONS = { recommendations: [], selectedRecs: new Set<number>() }

const IDLE: RecommendationState = {
  ...NO_QUESTIONS,
  ...NO_RECOMMENDATIONS,
  ...NOT_BUSY,
  mode: 'list',
  showQuestionnaire: false,
  isCreatingRecs: false,
}

type Tell = (part: Partial<RecommendationState>) => void

/** The assistant proposes todos. It may ask a few questions first; what comes of the proposals is the caller's matter. */
export function useTodoRecommendation(goalId?: string) {
  const [state, setState] = useState(IDLE)
  const change = (part: Partial<RecommendationState>) => setState((current) => ({ ...current, ...part }))
  const question = state.questions[state.currentQuestionIndex]

  /** Counts what was asked for: an answer that comes after the next question, or after the user has closed it, is dropped. */
  const lastRun = useRef(0)
  const beginRun = (): Tell => {
    const run = ++lastRun.current
    return (part) => {
      if (run === lastRun.current) change(part)
    }
  }
  const propose = async (tell: Tell, mode: string, answers?: QuestionAnswer[]) => {
    const { recommendations = [] } = await AiApi.recommendTodos(answers, goalId, mode)
    tell({ recommendations, selectedRecs: new Set(recommendations.keys()) })
  }
  const ask = (tell: Tell, questions: readonly RecommendQuestion[]) =>
    tell({ ...NO_QUESTIONS, questions, showQuestionnaire: true })

  /** False when the assistant could not be reached. */
  const handleRecommend = async (
    mode = 'list',
    presetQuestions: readonly RecommendQuestion[] = [],
  ): Promise<boolean> => {
    const tell = beginRun()
    tell({ ...NO_RECOMMENDATIONS, ...NOT_BUSY, mode })
    if (presetQuestions.length) {
      ask(tell, presetQuestions)
      return true
    }
    tell({ isGeneratingQuestions: true })
    try {
      const { questions = [] } = await AiApi.recommendTodosQuestions(goalId)
      if (questions.length) ask(tell, questions)
      else await propose(tell, mode)
      return true
    } catch (failure) {
      appLogger.error('[TodoRecommend] Failed to generate questions', { error: failureText(failure) })
      // Without questions there may still be proposals.
      return await propose(tell, mode).then(
        () => true,
        () => false,
      )
    } finally {
      tell({ isGeneratingQuestions: false })
    }
  }

  const answer = (value: string, customText: string, optionLabel: string) => {
    if (!question) return
    const given = { questionId: question.id, value, customText, questionText: question.text, optionLabel }
    setState(({ questionAnswers, ...rest }) => ({
      ...rest,
      questionAnswers: { ...questionAnswers, [question.id]: given },
    }))
  }

  return {
    ...state,
    question,
    handleRecommend,
    handleSelectAnswer: (value: string) => {
      change({ customInput: '' })
      answer(value, '', question?.options.find((option) => option.value === value)?.label ?? '')
    },
    handleCustomSubmit: () => {
      const text = state.customInput.trim()
      if (text) answer(OTHER, text, text)
    },
    setCurrentQuestionIndex: (currentQuestionIndex: number) => change({ currentQuestionIndex }),
    setCustomInput: (customInput: string) => change({ customInput }),
    handleCloseQuestionnaire: () => beginRun()({ ...NO_QUESTIONS, ...NOT_BUSY, showQuestionnaire: false }),
    handleGenerateTodos: async () => {
      const answers = Object.values(state.questionAnswers)
      const tell = beginRun()
      tell({ isGeneratingTodos: true })
      try {
        await propose(tell, state.mode, answers.length ? answers : undefined)
      } catch (failure) {
        appLogger.error('[TodoRecommend] Failed to recommend todos', { error: failureText(failure) })
      } finally {
        tell({ isGeneratingTodos: false, showQuestionnaire: false })
      }
    },
    toggleRecSelection: (index: number) =>
      setState(({ selectedRecs, ...rest }) => {
        const next = new Set(selectedRecs)
        if (!next.delete(index)) next.add(index)
        return { ...rest, selectedRecs: next }
      }),
    clearRecommendations: () => change(NO_RECOMMENDATIONS),
    /** Makes the chosen ones. Those that fail stay, so that another try makes none twice. */
    createSelected: async (create: (recommendation: TodoRecommendation) => Promise<unknown>) => {
      if (state.isCreatingRecs) return
      change({ isCreatingRecs: true })
      const left: TodoRecommendation[] = []
      // One after another, in their order.
      for (const index of [...state.selectedRecs].sort((one, other) => one - other)) {
        const recommendation = state.recommendations[index]!
        await create(recommendation).catch(() => left.push(recommendation))
      }
      change({ isCreatingRecs: false, recommendations: left, selectedRecs: new Set(left.keys()) })
    },
  }
}

export type TodoRecommendationFlow = ReturnType<typeof useTodoRecommendation>
