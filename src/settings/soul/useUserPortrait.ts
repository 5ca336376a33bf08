import { useState } from 'react'
import { toast } from 'sonner'
import { usePolling } from '@/core/activity/usePolling'
import { isNetworkClassError } from '@/core/http/classifyError'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'

const POLL_MS = 3000

interface PortraitOptions {
  known: SoulDocument | null | undefined
  onDone: () => void
  /**
   * Called when starting a job has failed. The server may have started it anyway, so the caller has to load the portrait
   * again. Otherwise the user might start a second job, and pay twice.
   */
  onUncertain: () => void
}

/** The user's portrait, and the job that generates a new one. If the job fails, the previous portrait stays visible. */
export function useUserPortrait({ known, onDone, onUncertain }: PortraitOptions) {
  const [drawn, setDrawn] = useState<SoulDocument>()
  const [jobId, setJobId] = useState<string>()
  const [isStarting, setIsStarting] = useState(false)
  const [error, setError] = useState('')
  const portrait = drawn ?? known ?? undefined

  const refresh = async () => {
    if (!networkStatusMonitor.canRequest()) {
      toast.error('生成用户画像需要联网，请连网后重试')
      setError('生成用户画像需要联网，已缓存的内容仍可查看')
      return
    }
    setError('')
    setIsStarting(true)
    try {
      setJobId((await SoulApi.refreshUserSoul()).jobId)
    } catch (failure) {
      appLogger.error('[Soul] 触发生成失败', { error: failureText(failure) })
      setError(outcomeText(failure, '暂时无法生成用户画像，请稍后再试'))
      onUncertain()
    }
    setIsStarting(false)
  }

  const watch = async (id: string) => {
    try {
      const { status, content, version, generatedAt, failingReason } = await SoulApi.getGenerationStatus(id)
      if (status === 'done') {
        setDrawn({ status, content, version, generatedAt, failingReason })
        onDone()
      } else if (status === 'failed') {
        const reason = failingReason || '生成失败，请重试'
        setDrawn({ content: portrait?.content, status, version, generatedAt, failingReason: reason })
        setError(reason)
      } else return
    } catch (failure) {
      // The job continues on the server, so keep polling: starting it again would cost credits again.
      if (isNetworkClassError(failure)) return
      appLogger.error('[Soul] 轮询生成状态失败', { error: failureText(failure) })
      setError('获取生成状态失败，请重试')
    }
    setJobId(undefined)
  }
  usePolling({
    enabled: !!jobId,
    intervalMs: POLL_MS,
    pollImmediately: false,
    onPoll: () => watch(jobId!),
  })
  return { portrait, error, isRefreshing: isStarting || !!jobId, refresh }
}
