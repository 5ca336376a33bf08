import { useEffect, useEffectEvent } from 'react'
import { cancelMediaPrewarm, enqueueMediaPrewarm } from './mediaPrewarm'

const NEWEST = 32

/** Caches the pictures of the last items of a list on the device, before the user scrolls to them. */
export function usePicturePrewarm<Item>(items: readonly Item[], urlOf: (item: Item) => string | undefined): void {
  const warm = useEffectEvent(() => {
    const urls = items.slice(-NEWEST).map((item) => urlOf(item) ?? '')
    enqueueMediaPrewarm(urls.filter((url) => /^https?:/i.test(url)).map((url) => ({ url })))
  })
  useEffect(() => warm(), [items.length])
  useEffect(() => cancelMediaPrewarm, [])
}
