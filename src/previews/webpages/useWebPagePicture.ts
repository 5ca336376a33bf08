import { useEffect, useState } from 'react'
import { scheduleWebPageScreenshotBackfill } from './screenshotBackfill'

/** A page's picture; empty until it has one. What is missing is drawn here, when the app has nothing else to do. */
export function useWebPagePicture(token: string, known = ''): string {
  const [made, setMade] = useState<{ token: string; url: string }>()
  const picture = known || (made?.token === token ? made.url : '')
  useEffect(() => {
    if (picture || !token) return undefined
    return scheduleWebPageScreenshotBackfill(token, (url) => setMade({ token, url }))
  }, [token, picture])
  return picture
}
