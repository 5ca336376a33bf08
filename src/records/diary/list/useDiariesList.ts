import { useEffect, useMemo } from 'react'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { storeAbandonedDiaries } from '../writing/storeAbandonedDiaries'
import { DIARIES, forgetListed, useWrittenDiaries, withWritten } from './diaryCaches'

/** All diaries, page by page, also offline. */
export function useDiariesList(isActive: boolean) {
  const list = useLocalFirstPagedList(DIARIES)
  const { items, hasMore } = list
  const written = useWrittenDiaries((state) => state.written)
  const diaries = useMemo(() => withWritten(items, written, hasMore), [items, written, hasMore])
  useEffect(() => forgetListed(items), [items, written])
  // Saves diaries that another tab had not saved when it was closed.
  useEffect(() => {
    if (isActive) void storeAbandonedDiaries()
  }, [isActive])
  return { ...list, items: diaries }
}
