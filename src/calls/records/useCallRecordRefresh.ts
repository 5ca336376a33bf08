import { useRef, useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { isSignedUrlExpired } from '@/media/isSignedUrlExpired'
import { AiApi, type CallRecord } from '@/services/AiApi'

const INTERVAL_MS = 5_000
/** The summary is polled for two minutes, and then the recording for half a minute. */
const MAX_ATTEMPTS = { summary: 24, audio: 6 }

type Fresh = Pick<CallRecord, 'summaryStatus' | 'summary' | 'audioUrl' | 'updatedAt'>

/** The summary and the recording of a call are ready some time after the call. This hook polls for them. */
export function useCallRecordRefresh(card: CallRecord, { audioSelfHeal }: { audioSelfHeal: boolean }): Fresh {
  const [loaded, setLoaded] = useState<Fresh>({})
  // The card is newer if the call has changed since, for example because the user has deleted the recording.
  const fresh = (card.updatedAt ?? '') > (loaded.updatedAt ?? '') ? {} : loaded
  const [isStopped, setStopped] = useState(false)
  const phase = useRef<keyof typeof MAX_ATTEMPTS>(card.summaryStatus === 'pending' ? 'summary' : 'audio')
  const attempts = useRef(0)
  const summaryStatus = fresh.summaryStatus ?? card.summaryStatus
  const audioUrl = fresh.audioUrl || card.audioUrl
  // The URL in an old card may have expired. A URL that was just loaded is still valid, even if this device's clock is
  // wrong and says otherwise.
  const canPlay = !!fresh.audioUrl || (!!card.audioUrl && !isSignedUrlExpired(card.audioUrl))

  const ask = async () => {
    const asked = phase.current
    attempts.current += 1
    try {
      const record = await AiApi.getCallRecord(card.id)
      if (record.summaryStatus !== 'pending') {
        setLoaded({ ...record, summaryStatus: record.summaryStatus ?? 'done' })
        if (asked === 'summary' && phase.current === 'summary') {
          phase.current = 'audio'
          attempts.current = 0
          window.dispatchEvent(new Event('chat-call-record-saved'))
        }
      } else if (record.audioUrl) setLoaded(record)
    } catch (error) {
      appLogger.warn('[CallCard] 轮询通话记录失败', { error })
    }
    const isLast = attempts.current >= MAX_ATTEMPTS[phase.current]
    if (isLast || (phase.current === 'audio' && !audioSelfHeal)) setStopped(true)
  }
  usePolling({
    enabled: !isStopped && (summaryStatus === 'pending' || (audioSelfHeal && !canPlay)),
    intervalMs: INTERVAL_MS,
    scopeKey: card.id,
    onPoll: ask,
  })
  return { summaryStatus, summary: fresh.summary ?? card.summary, audioUrl }
}
