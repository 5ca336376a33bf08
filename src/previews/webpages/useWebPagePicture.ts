import { useEffect, useEffectEvent, useState } from 'react'
import { scheduleWebPageScreenshotBackfill } from './screenshotBackfill'

/** A page's picture; empty until it has one. What is missing is drawn here, when the app has nothing else to do. */
export function useWebPagePicture(token: string, known = '', onMade?: (token: string, url: string) => void): string {
  const [made, setMade] = useState<{ token: string; url: string }>()
  const picture = known || (made?.token === token ? made.url : '')
  const keep = useEffectEvent((url: string) => {
    setMade({ token, url })
    onMade?.(token, url)
  })
  useEffect(() => (picture || !token ? undefined : scheduleWebPageScreenshotBackfill(token, keep)), [token, picture])
  return picture
}
