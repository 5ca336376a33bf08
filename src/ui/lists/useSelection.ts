import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'
import { earlyToast } from '@/ui/overlays/earlyToast'

/**
 * Multi-selection of records in a list. Back and Escape end the selection mode instead of leaving the page. `listed`
 * has the ids of all records that can be selected: a record that has left the list is no longer selected.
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
      // If the default is prevented, a dialog or menu above the list has handled the key.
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
    /**
     * Call at the end of an action with the ids of the records for which it failed. They stay selected for a retry. If
     * there are none, the selection mode ends.
     */
    keep: (failed: readonly string[]) => setChosen(failed.length ? new Set(failed) : undefined),
    end,
  }
}
