import { useEffect, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { AiApi, type PreparedText } from '@/services/AiApi'

interface Review {
  title: string
  ask: (value: string) => Promise<PreparedText>
}

/**
 * The reviews by URL parameter. The link of a notification contains one of these parameters. If a URL has several, the
 * first one in this list is used.
 */
const REVIEWS: Readonly<Record<string, Review>> = {
  review: { title: '昨日复盘', ask: (date) => AiApi.getDailyReview(date) },
  goal_recommend: { title: '今日目标推荐', ask: () => AiApi.getTodayGoalRecommendation() },
  future_growth: { title: '未来成长规划', ask: () => AiApi.getFutureGrowthSummary() },
}

/** The review that is shown above the chat after the user has opened the link of a notification. */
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
