import { useEffect, useState } from 'react'
import { scheduleWebPageScreenshotBackfill } from './screenshotBackfill'

/** The URL of a web page's screenshot. Empty until there is one. A missing screenshot is taken when the app is idle. */
export function useWebPagePicture(token: string, known = ''): string {
  const [made, setMade] = useState<{ token: string; url: string }>()
  const picture = known || (made?.token === token ? made.url : '')
  useEffect(() => {
    if (picture || !token) return undefined
    return scheduleWebPageScreenshotBackfill(token, (url) => setMade({ token, url }))
  }, [token, picture])
  return picture
}
