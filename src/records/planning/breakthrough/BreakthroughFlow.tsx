import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { usePathname } from 'wouter/use-browser-location'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { AiApi, type RecommendQuestion } from '@/services/AiApi'
import { TodosApi } from '@/services/TodosApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { RecommendationPreview } from '../goals/recommend/RecommendationPreview'
import { RecommendQuestionnaireSheet } from '../goals/recommend/RecommendQuestionnaireSheet'
import { useTodoRecommendation } from '../goals/recommend/useTodoRecommendation'
import { nextOrder } from '../todos/data/todoLists'
import {
  dispatchBreakthroughSettled,
  type BreakthroughSettledDetail,
  type BreakthroughStartDetail,
} from './breakthroughEvents'

interface BreakthroughFlowProps {
  todo: BreakthroughStartDetail
  /** The path of the page on which the flow was started. */
  path: string
  onEnd: () => void
}

/**
 * Splits a postponed todo into a few small ones for today: asks questions, shows recommendations, and creates the
 * selected ones.
 */
export function BreakthroughFlow({ todo, path, onEnd }: BreakthroughFlowProps) {
  const { todoId, title, overdueDays, goalId, questions } = todo
  const todoRec = useTodoRecommendation(goalId ?? undefined, todoId)
  const { recommendations } = todoRec
  const [hasAsked, setHasAsked] = useState(false)
  const isConfirming = useRef(false)

  const settle = (outcome: BreakthroughSettledDetail['outcome']) => {
    dispatchBreakthroughSettled({ todoId, outcome })
    onEnd()
  }
  const dismiss = () => {
    if (!isConfirming.current) settle('dismissed')
  }
  const ask = useEffectEvent(async () => {
    await todoRec.handleRecommend('list', questions as readonly RecommendQuestion[] | undefined).catch(() => undefined)
    setHasAsked(true)
  })
  useEffect(() => {
    // React's strict mode runs an effect, cleans it up and runs it again. Without the delay, this would send two
    // requests.
    const timer = setTimeout(() => void ask())
    return () => clearTimeout(timer)
  }, [])

  const isAsking = !hasAsked || todoRec.showQuestionnaire || todoRec.isGeneratingQuestions || todoRec.isGeneratingTodos
  const hasNothing = !isAsking && !recommendations.length
  // The questions may arrive after the user has left the page. They must not open over the next page.
  const hasLeft = usePathname() !== path
  const giveUp = useEffectEvent(dismiss)
  useEffect(() => {
    if (hasNothing || hasLeft) giveUp()
  }, [hasNothing, hasLeft])

  const confirm = async () => {
    if (isConfirming.current) return
    isConfirming.current = true
    const date = toLocalDateKey()
    let order = await nextOrder(date)
    let failure: unknown
    // `createSelected` removes the created todos from the list. If some could not be created, the next try creates only
    // those.
    await todoRec.createSelected(async (recommendation) => {
      const { goalId: goal = null, estimatedSeconds } = recommendation
      const fields = {
        title: recommendation.title,
        date,
        order: order++,
        ...(estimatedSeconds && { estimatedSeconds }),
      }
      await TodosApi.create(goal, fields).catch((reason: unknown) => {
        failure = reason
        throw reason
      })
    })
    if (failure) {
      isConfirming.current = false
      appLogger.error('[BreakthroughHost] Failed to create breakthrough todos', { error: failureText(failure) })
      toast.error('生成突破行动失败，请稍后重试')
      return
    }
    await AiApi.confirmBreakthrough(todoId).catch((reason: unknown) =>
      appLogger.warn('[BreakthroughHost] Failed to confirm breakthrough', { error: failureText(reason) }),
    )
    toast.success('已生成突破行动')
    settle('confirmed')
  }

  return (
    <>
      <RecommendQuestionnaireSheet todoRec={todoRec} />
      <BottomSheet
        open={recommendations.length > 0}
        onClose={dismiss}
        title="卡点突破建议"
        subtitle={`「${title}」已卡 ${overdueDays} 天，拆成今天能动手的一小步`}
      >
        <RecommendationPreview
          {...todoRec}
          onToggleSelection={todoRec.toggleRecSelection}
          onClear={dismiss}
          onConfirm={() => void confirm()}
        />
      </BottomSheet>
    </>
  )
}
