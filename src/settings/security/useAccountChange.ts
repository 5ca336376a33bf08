import { useState } from 'react'
import { messageOf } from '@/core/text/messageOf'

/** One change of the account at a time, and the words it ended with. */
export function useAccountChange() {
  const [busy, setBusy] = useState<string>()
  const [outcome, setOutcome] = useState<{ error?: string; success?: string }>({})
  const run = async (name: string, change: () => Promise<string | undefined>, otherwise: string) => {
    setBusy(name)
    setOutcome({})
    try {
      setOutcome({ success: await change() })
    } catch (failure) {
      setOutcome({ error: messageOf(failure, otherwise) })
    }
    setBusy(undefined)
  }
  return { busy, outcome, run, refuse: (error: string) => setOutcome({ error }) }
}
