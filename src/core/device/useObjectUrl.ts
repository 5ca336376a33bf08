import { useMemo, useSyncExternalStore } from 'react'
import { createSafeObjectUrl } from './createSafeObjectUrl'

/** A URL for `blob`. It is revoked when the component unmounts or gets another blob. */
export function useObjectUrl(blob: Blob | undefined): string | undefined {
  const source = useMemo(() => {
    let url: string | undefined
    return {
      read: () => url,
      subscribe: (tell: () => void) => {
        let isOver = false
        const take = (made: string) => {
          if (isOver) return URL.revokeObjectURL(made)
          url = made
          tell()
        }
        if (blob) createSafeObjectUrl(blob).then(take, () => undefined)
        return () => {
          isOver = true
          if (url) URL.revokeObjectURL(url)
          url = undefined
        }
      },
    }
  }, [blob])
  return useSyncExternalStore(source.subscribe, source.read)
}
