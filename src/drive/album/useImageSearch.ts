import { useRef, useState } from 'react'
import { queries } from '@/core/http/writes'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'

export interface ImageSearchResult {
  id: string
  url: string
  aiDescription?: string | null
  createdAt?: string | null
  /** Similarity from 0 to 1. */
  score: number
  /** People who were recognised. */
  faces?: { personName: string }[] | null
}

/** Searches photos by text or by a sample picture. If a search fails, the earlier results are kept. */
export function useImageSearch() {
  const [results, setResults] = useState<ImageSearchResult[]>([])
  const [loading, setLoading] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** Number of the latest search. The response to an earlier, slower one is ignored. */
  const latest = useRef(0)

  const search = async (path: string, question: object): Promise<ImageSearchResult[]> => {
    const own = ++latest.current
    setLoading(true)
    setError(null)
    try {
      const found = await queries.post<ImageSearchResult[]>(`/images/search/${path}`, question)
      if (own === latest.current) setResults(found)
      return found
    } catch (failure) {
      appLogger.warn('[ImageSearch] Search failed', { path, error: failureText(failure) })
      if (own === latest.current) setError(messageOf(failure, '搜索失败'))
      return []
    } finally {
      if (own === latest.current) setLoading(false)
    }
  }
  return {
    results,
    loading,
    error,
    searchByText: (query: string) => search('by-text', { query }),
    /** `imageUrl` is a data URL. */
    searchByImage: (imageUrl: string) => search('by-image', { imageUrl }),
    clearResults: () => {
      latest.current += 1
      setResults([])
      setError(null)
      setLoading(false)
    },
  }
}
