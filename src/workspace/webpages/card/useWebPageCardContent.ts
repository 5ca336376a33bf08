import { useEffect, useRef, useState } from 'react'
import { requestWebPageScreenshotBackfill } from '@/previews/webpages/screenshotBackfill'
import { useWebPage } from '@/previews/webpages/useWebPage'

/** Pictures of earlier releases are narrower and look blurred. */
const SHARP_WIDTH = 600

export interface WebPageCardData {
  token: string
  title?: string
  deleted?: boolean
  /** Part of a shared record of another user: nothing of it is changed from here. */
  shared?: boolean
}

/** The page behind a card. A picture that is missing or blurred is drawn anew, once. */
export function useWebPageCardContent({ token, deleted = false, shared = false }: WebPageCardData) {
  const [reloadKey, setReloadKey] = useState(0)
  const { page, html, loading, error, offlineNoCache } = useWebPage(token, {
    enabled: !deleted,
    reloadKey,
    // A conversation may show many pages.
    asksOnReturn: false,
  })
  const isDeleted = deleted || !!page?.deleted
  const screenshotUrl = page?.screenshotUrl ?? ''

  const hasRenewed = useRef(false)
  const [isBlurred, setBlurred] = useState(false)
  const needsPicture = !shared && !isDeleted && html !== '' && (!screenshotUrl || isBlurred)
  useEffect(() => {
    if (!needsPicture || hasRenewed.current) return
    hasRenewed.current = true
    void requestWebPageScreenshotBackfill(token).then((url) => {
      // The page's copy on this device learns of its picture.
      if (url) setReloadKey((key) => key + 1)
    })
  }, [needsPicture, token])

  return {
    isDeleted,
    isLoading: loading,
    html,
    hasFailed: !isDeleted && (!!error || offlineNoCache),
    screenshotUrl,
    onScreenshotLoad: (width: number) => setBlurred(width > 0 && width < SHARP_WIDTH),
  }
}
