import { LoaderCircle, Music } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { appLogger } from '@/core/log/appLogger'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { formatFileSize } from '@/core/text/formatFileSize'
import { fadeInAudio, fadeOutAudio } from '@/media/audio/fadeAudio'
import { playMedia } from '@/media/playMedia'
import { useReadableSource } from '@/media/useReadableSource'
import { CardAudioBar } from './CardAudioBar'

/** Sound that the assistant has made. It plays in the card, beside the app's own player. */
export function AudioCard({ card, inChat }: ChatCardProps) {
  const { filename, size, url } = card as { filename?: string; size?: number; url?: string | null }
  return (
    <MessageCardShell inChat={inChat}>
      <div className="flex items-center gap-3">
        <IconTile icon={Music} />
        <div className="min-w-0">
          <p className="font-semibold">AI 生成的音频</p>
          <p className="truncate text-xs text-muted-foreground">
            {[filename, size && size > 0 && formatFileSize(size)].filter(Boolean).join(' · ')}
          </p>
        </div>
      </div>
      {url ? (
        <CardSound key={url} url={url} />
      ) : (
        <p className="mt-2.5 flex items-center gap-2 rounded-inner bg-fill px-3 py-2.5 text-xs text-muted-foreground">
          <LoaderCircle size={14} className="animate-spin" aria-hidden />
          音频地址已失效，请重新生成
        </p>
      )}
    </MessageCardShell>
  )
}

function CardSound({ url }: { url: string }) {
  const element = useRef<HTMLAudioElement>(null)
  const fade = useRef<{ isOut: boolean; cancel: () => void }>(undefined)
  const [isPlaying, setPlaying] = useState(false)
  const [currentTime, setCurrentTime] = useState(0)
  const [duration, setDuration] = useState(0)
  const { source, tryPlainly } = useReadableSource(url)

  const cancelFade = () => {
    fade.current?.cancel()
    fade.current = undefined
  }
  useEffect(() => {
    const audio = element.current
    const rest = () => {
      if (!document.hidden) return
      fade.current?.cancel()
      fade.current = undefined
      audio?.pause()
    }
    document.addEventListener('visibilitychange', rest)
    return () => {
      document.removeEventListener('visibilitychange', rest)
      fade.current?.cancel()
    }
  }, [])

  const toggle = () => {
    const audio = element.current
    if (!audio) return
    const isFadingOut = fade.current?.isOut
    cancelFade()
    if (audio.paused || isFadingOut) {
      fade.current = { isOut: false, cancel: fadeInAudio(audio) }
      playMedia(audio).catch((failure: unknown) => {
        cancelFade()
        if (!isAbortLikeError(failure)) appLogger.error('[AudioCard] 播放音频失败', { error: String(failure) })
      })
    } else fade.current = { isOut: true, cancel: fadeOutAudio(audio, () => audio.pause()) }
  }
  return (
    <>
      <audio
        ref={element}
        {...source}
        preload="metadata"
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onTimeUpdate={({ currentTarget }) => setCurrentTime(currentTarget.currentTime)}
        onDurationChange={({ currentTarget }) =>
          setDuration(Number.isFinite(currentTarget.duration) ? currentTarget.duration : 0)
        }
        onError={tryPlainly}
        onEnded={({ currentTarget }) => {
          cancelFade()
          currentTarget.currentTime = 0
          setPlaying(false)
          setCurrentTime(0)
        }}
      />
      <CardAudioBar
        isPlaying={isPlaying}
        currentTime={currentTime}
        duration={duration}
        playLabel="播放音频"
        pauseLabel="暂停音频"
        onToggle={toggle}
        onSeek={(seconds) => {
          if (element.current) element.current.currentTime = seconds
          setCurrentTime(seconds)
        }}
      />
    </>
  )
}
