import { useEffect } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { getTtsVoiceOptions, useTtsVoiceStore, type TtsVoiceOptions } from '@/services/speech'
import { cn } from '@/ui/cn'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { Skeleton } from '@/ui/page/Skeleton'
import { SettingsFrame } from '../SettingsFrame'
import { TtsVoiceList } from './TtsVoiceList'
import { useVoicePreview } from './useVoicePreview'

const DAY_MS = 86_400_000

const SPEECH_RATES = [
  { label: '慢', value: -20, description: '比正常慢一些' },
  { label: '正常', value: 0, description: '默认语速' },
  { label: '快', value: 25, description: '比正常快一些' },
]

/** The voice and speed with which texts are read aloud on this device. */
export function TtsVoiceSettingsPage() {
  const { data, error, isInitialLoading, refresh } = useLocalFirstQuery<TtsVoiceOptions>({
    key: ['tts-voices', 'options'],
    schema: 1,
    policy: { ttlMs: DAY_MS },
    fetcher: getTtsVoiceOptions,
  })
  const { voiceId, speechRate, setVoiceId, setSpeechRate } = useTtsVoiceStore()
  const { preview, toggle, stop } = useVoicePreview()
  const isUnknown = !!data?.voices.length && !data.voices.some(({ id }) => id === voiceId)
  const defaultId = data?.defaultVoiceId
  // If the chosen voice no longer exists, nothing could be read aloud, so the default voice is chosen.
  useEffect(() => {
    if (isUnknown && defaultId) setVoiceId(defaultId)
  }, [isUnknown, defaultId, setVoiceId])

  const chooseVoice = (id: string) => {
    setVoiceId(id)
    stop()
  }
  const chooseRate = (rate: number) => {
    setSpeechRate(rate)
    stop()
  }
  return (
    <SettingsFrame title="语音播报" className="pb-0">
      {isInitialLoading && (
        <section role="status" aria-label="音色加载中" className="grid gap-3">
          <h2 className="px-1 text-xs text-muted-foreground">朗读音色</h2>
          {[0, 1, 2].map((at) => (
            <Skeleton key={at} className="h-18 rounded-card" />
          ))}
        </section>
      )}
      {!isInitialLoading && !data && (
        <ContentUnavailable failed="音色列表加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      )}
      {data && !data.voices.length && (
        <p className="my-auto text-center text-muted-foreground">暂无可选音色，请稍后重试。</p>
      )}
      {!!data?.voices.length && (
        <TtsVoiceList
          options={data}
          chosen={isUnknown ? data.defaultVoiceId : voiceId}
          onChoose={chooseVoice}
          preview={preview}
          onPreview={(id) => toggle(id, speechRate)}
        />
      )}
      <SpeechRateSelector value={speechRate} onChange={chooseRate} />
    </SettingsFrame>
  )
}

/** Sticky, so that it stays reachable below a long list of voices. */
function SpeechRateSelector({ value, onChange }: { value: number; onChange: (rate: number) => void }) {
  return (
    <div
      data-surface="chrome"
      data-keep-clear="edge"
      className="sticky bottom-0 z-sticky -mx-gutter mt-auto border-t border-border px-gutter pt-3 pb-[calc(var(--safe-area-bottom)+.75rem)]"
    >
      <p className="pb-2 text-xs text-muted-foreground">朗读语速</p>
      <div role="radiogroup" aria-label="朗读语速" className="grid grid-cols-3 gap-2">
        {SPEECH_RATES.map((rate) => (
          <label
            key={rate.value}
            className={cn(
              'relative grid min-h-14 cursor-pointer content-center rounded-inner border text-center text-sm has-focus-visible:outline-2 has-focus-visible:outline-ring',
              rate.value === value
                ? 'border-primary-line bg-primary-soft font-semibold'
                : 'border-transparent bg-fill hover:bg-fill-hover',
            )}
          >
            <input
              type="radio"
              name="speech-rate"
              aria-label={rate.label}
              checked={rate.value === value}
              onChange={() => onChange(rate.value)}
              className="sr-only"
            />
            {rate.label}
            <span className="text-xs font-normal text-muted-foreground">{rate.description}</span>
          </label>
        ))}
      </div>
    </div>
  )
}
