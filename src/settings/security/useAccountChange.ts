import { useState } from 'react'
import { messageOf } from '@/core/text/messageOf'

/** Runs a change of the account, and keeps its success or error message. */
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
