import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { GraphApi, type GraphNode } from '@/services/GraphApi'

const PAUSE_MS = 250

interface Found {
  words: string
  stars: readonly GraphNode[]
}
const NOTHING: Found = { words: '', stars: [] }

/** Asks for stars a moment after the last letter. An answer for other words than the latest is dropped. */
export function useStarSearch(text: string, { limit, enabled = true }: { limit: number; enabled?: boolean }) {
  const words = enabled ? text.trim() : ''
  const [found, setFound] = useState(NOTHING)
  if (!words && found !== NOTHING) setFound(NOTHING)
  useEffect(() => {
    if (!words) return
    let isLatest = true
    const search = async () => {
      let stars: readonly GraphNode[] = []
      try {
        stars = (await GraphApi.getNodes({ query: words, limit })) ?? []
      } catch (failure) {
        appLogger.warnUnlessTransient('[Graph] star search failed', failure)
      }
      if (isLatest) setFound({ words, stars })
    }
    const timer = setTimeout(() => void search(), PAUSE_MS)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [words, limit])
  return { stars: found.stars, isSearching: words !== found.words }
}
