import { useRef, useState } from 'react'
import { AiApi } from '@/services/AiApi'

interface GoalDiscoveryOptions {
  /** Called when the server has started the search as a cloud task, with the id of this task. */
  onQueued: (jobId: string) => void
  onError: (error: Error) => void
}

interface DiscoveryEvent {
  type: string
  data?: { jobId?: string; message?: string }
}

/** Lets the assistant look for goals in what the user has written. */
export function useGoalDiscovery({ onQueued, onError }: GoalDiscoveryOptions) {
  const [discovering, setDiscovering] = useState(false)
  // A second tap may come before the button is rendered as busy.
  const isRunning = useRef(false)

  const handleGoalDiscovery = async () => {
    if (isRunning.current) return
    isRunning.current = true
    setDiscovering(true)
    try {
      onQueued(await startDiscovery())
    } catch (failure) {
      onError(failure instanceof Error ? failure : new Error(String(failure)))
    } finally {
      isRunning.current = false
      setDiscovering(false)
    }
  }
  return { discovering, handleGoalDiscovery }
}

/** Reads the response until it contains the id of the cloud task. The rest isn't needed. */
async function startDiscovery(): Promise<string> {
  const ending = new AbortController()
  try {
    for await (const { type, data } of AiApi.goalDiscovery(ending.signal) as AsyncIterable<DiscoveryEvent>) {
      if (type === 'error') throw new Error(data?.message || '目标洞察提交失败')
      if (type === 'done' && data?.jobId) return data.jobId
    }
  } finally {
    ending.abort()
  }
  throw new Error('没有收到目标洞察任务回执，请重试')
}
