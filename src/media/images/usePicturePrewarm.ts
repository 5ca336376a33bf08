import { useEffect, useEffectEvent } from 'react'
import { cancelMediaPrewarm, enqueueMediaPrewarm } from './mediaPrewarm'

const NEWEST = 32

/** Brings the pictures that came last onto the device before one scrolls to them. */
export function usePicturePrewarm<Item>(items: readonly Item[], urlOf: (item: Item) => string | undefined): void {
  const warm = useEffectEvent(() => {
    const urls = items.slice(-NEWEST).map((item) => urlOf(item) ?? '')
    enqueueMediaPrewarm(urls.filter((url) => /^https?:/i.test(url)).map((url) => ({ url })))
  })
  useEffect(() => warm(), [items.length])
  useEffect(() => cancelMediaPrewarm, [])
}
