import { useEffect, useEffectEvent } from 'react'
import { cancelMediaPrewarm, enqueueMediaPrewarm } from '@/media/images/mediaPrewarm'
import type { DriveItem } from '@/services/driveApi'

const NEWEST = 32

/** Brings the pictures that came last onto the device before one scrolls to them. */
export function usePicturePrewarm(items: readonly DriveItem[], urlOf: (item: DriveItem) => string | undefined): void {
  const warm = useEffectEvent(() => {
    const urls = items.slice(-NEWEST).map((item) => urlOf(item) ?? '')
    enqueueMediaPrewarm(urls.filter((url) => /^https?:/i.test(url)).map((url) => ({ url })))
  })
  useEffect(() => warm(), [items.length])
  useEffect(() => cancelMediaPrewarm, [])
}
