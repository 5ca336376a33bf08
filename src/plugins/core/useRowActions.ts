import { useState } from 'react'
import { useBusy } from '@/ui/form/useBusy'

export interface RowActions<Action extends string> {
  isBusy: boolean
  /** The action in progress. */
  running: string | undefined
  act: (action: Action, work: () => Promise<unknown>, failed: string) => Promise<boolean>
}

/** Runs the actions of one list row, one at a time. Other rows are not blocked. */
export function useRowActions<Action extends string>(): RowActions<Action> {
  const [last, setLast] = useState<Action>()
  const { isBusy, run } = useBusy()
  const act: RowActions<Action>['act'] = (action, work, failed) => {
    if (!isBusy) setLast(action)
    return run(work, failed)
  }
  return { isBusy, running: isBusy ? last : undefined, act }
}
