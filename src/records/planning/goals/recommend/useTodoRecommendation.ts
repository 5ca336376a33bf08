import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useDraftState } from '@/chat/engine/drafts/useDraftState'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { useToday } from '@/core/activity/useToday'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { AiApi, type RecommendQuestion, type TodoRecommendation } from '@/services/AiApi'
import { untilUserStopsTyping } from './untilUserStopsTyping'

/** The option that stands for an answer in the user's own words. */
export const OTHER = 'other'

interface QuestionAnswer {
  questionId: string
  value: string
  /** The text as typed. It is trimmed before it is sent. */
  customText: string
  questionText: string
  optionLabel: string
}

interface Questionnaire {
  questions: readonly RecommendQuestion[]
  /** The answers by question id, in the order in which they were first given. */
  questionAnswers: Readonly<Record<string, QuestionAnswer>>
  currentQuestionIndex: number
}

interface RecommendationState {
  /** A field of the request for recommendations. All callers send "list". */
  mode: string
  showQuestionnaire: boolean
  isGeneratingQuestions: boolean
  isGeneratingTodos: boolean
  recommendations: readonly TodoRecommendation[]
  /** The indexes of the selected recommendations. */
  selectedRecs: ReadonlySet<number>
  isCreatingRecs: boolean
}

const NO_QUESTIONS: Questionnaire = { questions: [], questionAnswers: {}, currentQuestionIndex: 0 }
const NOT_BUSY = { isGeneratingQuestions: false, isGeneratingTodos: false }
const NO_RECOMMENDATIONS = { recommendations: [], selectedRecs: new Set<number>() }

const IDLE: RecommendationState = {
  ...NO_RECOMMENDATIONS,
  ...NOT_BUSY,
  mode: 'list',
  showQuestionnaire: false,
  isCreatingRecs: false,
}

interface Run {
  /** Whether this is still the latest request. The response to an older one is ignored. */
  isWanted: () => boolean
  tell: (part: Partial<RecommendationState>) => void
}

/**
 * Asks the assistant to recommend todos. It may ask the user a few questions first. The caller creates the selected
 * todos. If the user leaves the page before that, the answers are kept until the end of the day.
 *
 * `subjectId` is the id of the record for which the user needs todos.
 */
export function useTodoRecommendation(goalId?: string, subjectId = goalId) {
  const [state, setState] = useState(IDLE)
  const change = (part: Partial<RecommendationState>) => setState((current) => ({ ...current, ...part }))
  const [form, setForm] = useDraftState(`todo-questions:${useToday()}:${subjectId}`, NO_QUESTIONS)
  const question = form.questions[form.currentQuestionIndex]

  /**
   * Incremented by each request, and when the user closes the questionnaire. Responses to earlier requests are ignored.
   */
  const lastRun = useRef(0)
  const beginRun = (): Run => {
    const run = ++lastRun.current
    const isWanted = () => run === lastRun.current
    return { isWanted, tell: (part) => isWanted() && change(part) }
  }
  const propose = async ({ tell, isWanted }: Run, mode: string, answers?: QuestionAnswer[]) => {
    const { recommendations = [] } = await AiApi.recommendTodos(answers, goalId, mode)
    // If the user has answered questions, the questionnaire is still open, and the user is waiting. So the
    // recommendations are shown at once.
    if (!answers) await untilUserStopsTyping(isWanted)
    tell({ recommendations, selectedRecs: new Set(recommendations.keys()) })
  }
  const ask = ({ tell, isWanted }: Run, questions: readonly RecommendQuestion[]) => {
    if (isWanted()) setForm({ ...NO_QUESTIONS, questions })
    tell({ showQuestionnaire: true })
  }

  const isOnView = useIsOnView()
  const reportFailure = ({ isWanted }: Run) => {
    if (isWanted() && isOnView.current) toast.error('暂时没有拿到推荐，请检查网络后重试')
  }

  const handleRecommend = async (mode = 'list', presetQuestions: readonly RecommendQuestion[] = []) => {
    const run = beginRun()
    const { tell, isWanted } = run
    tell({ ...NO_RECOMMENDATIONS, ...NOT_BUSY, mode })
    // The user had left the page with unsent answers, and continues with them.
    if (question) return tell({ showQuestionnaire: true })
    if (presetQuestions.length) return ask(run, presetQuestions)
    tell({ isGeneratingQuestions: true })
    try {
      const { questions = [] } = await AiApi.recommendTodosQuestions(goalId)
      if (questions.length) {
        await untilUserStopsTyping(isWanted)
        ask(run, questions)
      } else await propose(run, mode)
    } catch (failure) {
      appLogger.error('[TodoRecommend] Failed to generate questions', { error: failureText(failure) })
      // If the questions can't be loaded, the recommendations may still work without answers.
      await propose(run, mode).catch(() => reportFailure(run))
    } finally {
      tell({ isGeneratingQuestions: false })
    }
  }

  const answer = (value: string, customText = '') => {
    if (!question) return
    const optionLabel = question.options.find((option) => option.value === value)?.label ?? ''
    const given = { questionId: question.id, value, customText, questionText: question.text, optionLabel }
    setForm({ ...form, questionAnswers: { ...form.questionAnswers, [question.id]: given } })
  }

  return {
    ...state,
    ...form,
    question,
    handleRecommend,
    handleSelectAnswer: (value: string) => answer(value),
    customInput: (question && form.questionAnswers[question.id]?.customText) ?? '',
    /** Saves the answer with each letter. */
    setCustomInput: (text: string) => answer(OTHER, text),
    setCurrentQuestionIndex: (currentQuestionIndex: number) => setForm({ ...form, currentQuestionIndex }),
    handleCloseQuestionnaire: () => {
      if (state.showQuestionnaire) setForm(NO_QUESTIONS)
      beginRun().tell({ ...NOT_BUSY, showQuestionnaire: false })
    },
    handleGenerateTodos: async () => {
      const answers = Object.values(form.questionAnswers).map((given) => {
        const text = given.customText.trim()
        return { ...given, customText: text, optionLabel: text || given.optionLabel }
      })
      const run = beginRun()
      const { tell, isWanted } = run
      tell({ isGeneratingTodos: true })
      try {
        await propose(run, state.mode, answers.length ? answers : undefined)
        // A user who has left the page hasn't seen the recommendations, and needs the answers to ask for them again.
        if (isWanted() && isOnView.current) setForm(NO_QUESTIONS)
        tell({ showQuestionnaire: false })
      } catch (failure) {
        // The questionnaire stays open, so that the user can try again with the same answers.
        appLogger.error('[TodoRecommend] Failed to recommend todos', { error: failureText(failure) })
        reportFailure(run)
      } finally {
        tell({ isGeneratingTodos: false })
      }
    },
    toggleRecSelection: (index: number) =>
      setState(({ selectedRecs, ...rest }) => {
        const next = new Set(selectedRecs)
        if (!next.delete(index)) next.add(index)
        return { ...rest, selectedRecs: next }
      }),
    clearRecommendations: () => change(NO_RECOMMENDATIONS),
    /** Creates the selected todos. Those that fail stay in the list, so that another try creates none twice. */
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
