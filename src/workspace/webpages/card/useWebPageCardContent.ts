import { useEffect, useRef, useState } from 'react'
import { requestWebPageScreenshotBackfill } from '@/previews/webpages/screenshotBackfill'
import { useWebPage } from '@/previews/webpages/useWebPage'

/** Screenshots made by earlier versions are narrower than this and look blurred. */
const SHARP_WIDTH = 600

export interface WebPageCardData {
  token: string
  title?: string
  deleted?: boolean
  /** The card is part of another user's shared record, so nothing may be changed from here. */
  shared?: boolean
}

/** Loads the page of a card. A missing or blurred screenshot is created again, once. */
export function useWebPageCardContent({ token, deleted = false, shared = false }: WebPageCardData) {
  const [reloadKey, setReloadKey] = useState(0)
  const { page, html, loading, error, offlineNoCache } = useWebPage(token, {
    enabled: !deleted,
    reloadKey,
    // A conversation may contain many of these cards, so they don't reload whenever the user returns to it.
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
      // Reloads the page, so that its cached copy also has the new screenshot.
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
