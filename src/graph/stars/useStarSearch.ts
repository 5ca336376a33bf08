import { useEffect, useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { GraphApi, type GraphNode } from '@/services/GraphApi'

const PAUSE_MS = 250

interface Found {
  words: string
  stars: readonly GraphNode[]
  hasFailed?: boolean
}
const NOTHING: Found = { words: '', stars: [] }

/** Searches stars after a pause in typing. Responses for earlier texts are ignored. */
export function useStarSearch(text: string, limit: number) {
  const isOnline = useOnlineStatus()
  const words = isOnline ? text.trim() : ''
  const [found, setFound] = useState(NOTHING)
  if (!words && found !== NOTHING) setFound(NOTHING)
  useEffect(() => {
    if (!words) return
    let isLatest = true
    const search = async () => {
      let answer: Found
      try {
        answer = { words, stars: (await GraphApi.getNodes({ query: words, limit })) ?? [] }
      } catch (failure) {
        appLogger.warnUnlessTransient('[Graph] star search failed', failure)
        answer = { words, stars: [], hasFailed: true }
      }
      if (isLatest) setFound(answer)
    }
    const timer = setTimeout(() => void search(), PAUSE_MS)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [words, limit])
  const isSearching = words !== found.words
  return {
    stars: found.stars,
    isSearching,
    /** Explains why there are no results. */
    notice: !text.trim()
      ? undefined
      : !isOnline
        ? '离线状态下无法搜索'
        : isSearching || found.stars.length
          ? undefined
          : found.hasFailed
            ? '搜索失败，请稍后重试'
            : '没有找到相关岚汐',
  }
}
