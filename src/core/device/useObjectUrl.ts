import { useMemo, useSyncExternalStore } from 'react'

/** An address for bytes that the page holds. It lives as long as the component and these bytes do. */
export function useObjectUrl(blob: Blob | undefined): string | undefined {
  const source = useMemo(() => {
    let url: string | undefined
    return {
      read: () => url,
      // React reads again after it has subscribed.
      subscribe: () => {
        url = blob && URL.createObjectURL(blob)
        return () => {
          if (url) URL.revokeObjectURL(url)
          url = undefined
        }
      },
    }
  }, [blob])
  return useSyncExternalStore(source.subscribe, source.read)
}
