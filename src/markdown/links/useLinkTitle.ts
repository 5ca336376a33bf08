import { useEffect, useState } from 'react'
import { apiClient } from '@/core/http/apiClient'
import { isPreviewableUrl } from './linkAddresses'

interface LinkMetadata {
  title?: string
}

export const LinkPreviewApi = {
  getMetadata: (url: string) => apiClient.get<LinkMetadata>('/link-preview', { url }),
}

const KEPT_MS = 600_000
const MAX_KEPT = 200
const kept = new Map<string, { metadata: LinkMetadata; expiresAt: number }>()
const underWay = new Map<string, Promise<LinkMetadata>>()

function readKept(url: string): LinkMetadata | undefined {
  const entry = kept.get(url)
  if (entry && entry.expiresAt <= Date.now()) kept.delete(url)
  return kept.get(url)?.metadata
}

function requestMetadata(url: string): Promise<LinkMetadata> {
  const running = underWay.get(url)
  if (running) return running
  const request = LinkPreviewApi.getMetadata(url)
    .then((metadata) => {
      if (kept.size >= MAX_KEPT) kept.delete(kept.keys().next().value!)
      kept.set(url, { metadata, expiresAt: Date.now() + KEPT_MS })
      return metadata
    })
    .finally(() => underWay.delete(url))
  underWay.set(url, request)
  return request
}

interface LinkTitle {
  title: string
  loading: boolean
}

function knownTitle(url: string): LinkTitle {
  if (!url || !isPreviewableUrl(url)) return { title: url, loading: false }
  const metadata = readKept(url)
  return metadata ? { title: metadata.title ?? '', loading: false } : { title: url, loading: true }
}

/** The title of the page at a URL. Until it is known, the URL itself. */
export function useLinkTitle(url: string): LinkTitle {
  const [answer, setAnswer] = useState<{ url: string; title: string }>()
  useEffect(() => {
    if (!knownTitle(url).loading) return
    let isWanted = true
    requestMetadata(url).then(
      ({ title = '' }) => isWanted && setAnswer({ url, title }),
      () => isWanted && setAnswer({ url, title: url }),
    )
    return () => {
      isWanted = false
    }
  }, [url])
  return answer?.url === url ? { title: answer.title, loading: false } : knownTitle(url)
}
