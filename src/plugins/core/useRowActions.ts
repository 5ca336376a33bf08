import { useState } from 'react'
import { useBusy } from '@/ui/form/useBusy'

export interface RowActions<Action extends string> {
  isBusy: boolean
  /** What is under way. */
  running: string | undefined
  act: (action: Action, work: () => Promise<unknown>, failed: string) => Promise<boolean>
}

/** What is done with one row of a list, one thing at a time. The other rows stay usable. */
export function useRowActions<Action extends string>(): RowActions<Action> {
  const [last, setLast] = useState<Action>()
  const { isBusy, run } = useBusy()
  const act: RowActions<Action>['act'] = (action, work, failed) => {
    if (!isBusy) setLast(action)
    return run(work, failed)
  }
  return { isBusy, running: isBusy ? last : undefined, act }
}
