import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'
import { earlyToast } from '@/ui/overlays/earlyToast'

/**
 * Several records that are being chosen for one action. Back and Escape end the choosing, and the page stays.
 * With `listed`, all that can be chosen, a record that has left the list meanwhile is no longer chosen.
 */
export function useSelection(listed?: readonly string[]) {
  const [chosen, setChosen] = useState<ReadonlySet<string>>()
  const isChoosing = chosen !== undefined
  const end = () => setChosen(undefined)

  const leave = useEffectEvent(() => {
    end()
    earlyToast.info('已退出多选')
  })
  const { pageActive, segmentActive } = usePageActivity()
  const isOnView = isChoosing && pageActive && segmentActive
  useEffect(() => {
    if (!isOnView) return undefined
    const leaveByKey = (event: KeyboardEvent) => {
      // A dialog or menu above the list has taken the key for itself.
      if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
      event.preventDefault()
      leave()
    }
    const stopBack = registerBackInterceptor(() => {
      leave()
      return true
    })
    window.addEventListener('keydown', leaveByKey)
    return () => {
      stopBack()
      window.removeEventListener('keydown', leaveByKey)
    }
  }, [isOnView])

  const there = listed && new Set(listed)
  const ids: ReadonlySet<string> = new Set([...(chosen ?? [])].filter((id) => !there || there.has(id)))
  return {
    isChoosing,
    /** In the order in which they were chosen. */
    ids,
    start: (first?: string) => setChosen(new Set(first === undefined ? [] : [first])),
    toggle: (id: string) =>
      setChosen((before) => {
        const next = new Set(before)
        if (!next.delete(id)) next.add(id)
        return next
      }),
    chooseAll: () => setChosen(new Set(listed)),
    /** After an action that failed for some: they stay chosen for another try. With none left the choosing ends. */
    keep: (failed: readonly string[]) => setChosen(failed.length ? new Set(failed) : undefined),
    end,
  }
}
