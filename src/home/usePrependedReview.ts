import { useEffect, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { AiApi, type PreparedText } from '@/services/AiApi'

interface Review {
  title: string
  ask: (value: string) => Promise<PreparedText>
}

/** By the name that the address of a notice carries; the first one counts. */
const REVIEWS: Readonly<Record<string, Review>> = {
  review: { title: '昨日复盘', ask: (date) => AiApi.getDailyReview(date) },
  goal_recommend: { title: '今日目标推荐', ask: () => AiApi.getTodayGoalRecommendation() },
  future_growth: { title: '未来成长规划', ask: () => AiApi.getFutureGrowthSummary() },
}

/** A prepared text above the conversation, when one comes from the notice that announced it. */
export function usePrependedReview(isActive: boolean): { title: string; content: string } | undefined {
  const query = new URLSearchParams(useSearch())
  const name = isActive ? Object.keys(REVIEWS).find((each) => query.get(each)) : undefined
  const value = (name && query.get(name)) ?? ''
  const [answer, setAnswer] = useState({ name: '', value: '', content: '' })
  useEffect(() => {
    if (!name) return
    let isOver = false
    REVIEWS[name]!.ask(value).then(
      ({ status, content = '' }) => {
        if (!isOver && status === 'ready') setAnswer({ name, value, content })
      },
      () => undefined,
    )
    return () => {
      isOver = true
    }
  }, [name, value])
  const isAnswered = name && answer.name === name && answer.value === value && answer.content
  return isAnswered ? { title: REVIEWS[name]!.title, content: answer.content } : undefined
}
