/*
 * Lets the user set one background track for a course, either by uploading a file or by picking
 * one from the drive, and listen to it. The parent owns the choice: with no music the two sources
 * are shown, and as soon as onChange delivers a track, the player takes their place. Clearing
 * reports null, which brings the sources back. Only playback, the open sheet and the running
 * upload are local state.
 */
import { HardDrive, LoaderCircle, Pause, Play, Upload, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatDurationClock } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { CourseMusicFile } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { DriveMusicSheet } from './DriveMusicSheet'
import { PICK_BUTTON } from './pickButton'

interface BackgroundMusicPickerProps {
  music: CourseMusicFile | null
  onChange: (music: CourseMusicFile | null) => void
}

/**
 * The key makes React mount a new player for another track. Without it, the playing state of the
 * old track would carry over.
 */
export const BackgroundMusicPicker = ({ music, onChange }: BackgroundMusicPickerProps) =>
  music ? (
    <ChosenMusic key={music.id} music={music} onClear={() => onChange(null)} />
  ) : (
    <MusicSources onChoose={onChange} />
  )

function ChosenMusic({ music, onClear }: { music: CourseMusicFile; onClear: () => void }) {
  const player = useRef<HTMLAudioElement>(null)
  const [isPlaying, setPlaying] = useState(false)
  // The element is stored when the effect runs, because React has already reset the ref to null
  // when the cleanup runs after unmounting.
  useEffect(() => {
    const element = player.current
    // An audio element keeps playing after it was removed from the page.
    return () => element?.pause()
  }, [])
  // Doesn't set isPlaying itself. The state follows the element's own events, so it also changes
  // when the track ends or something else pauses it.
  const toggle = () => {
    const element = player.current!
    if (isPlaying) element.pause()
    else element.play().catch(() => toast.error('试听失败'))
  }
  const Icon = isPlaying ? Pause : Play
  return (
    <div className="flex items-center gap-3 rounded-control bg-fill px-3 py-2">
      <audio
        ref={player}
        src={music.url}
        preload="none"
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onEnded={() => setPlaying(false)}
      />
      <Button variant="ghost" size="icon-sm" aria-label={isPlaying ? '暂停试听' : '试听'} onClick={toggle}>
        <Icon size={18} aria-hidden />
      </Button>
      <p className="min-w-0 grow">
        <span className="block truncate">{music.filename}</span>
        <span className="block text-xs text-muted-foreground tabular-nums">
          训练时循环播放{music.duration > 0 && ` · ${formatDurationClock(music.duration)}`}
        </span>
      </p>
      <Button variant="ghost" size="icon-sm" aria-label="清除背景音乐" onClick={onClear}>
        <X size={16} aria-hidden />
      </Button>
    </div>
  )
}

function MusicSources({ onChoose }: { onChoose: (music: CourseMusicFile) => void }) {
  const input = useRef<HTMLInputElement>(null)
  const [isSheetOpen, setSheetOpen] = useState(false)
  const { uploadAudio, isUploading } = useMediaUpload()
  // Handles its own failures and doesn't pass them on, so the file input can start it without
  // waiting for it.
  const upload = async (file: File | undefined) => {
    // No file was chosen, so there is nothing to upload and no message to show.
    if (!file) return
    try {
      const { id, url, filename, duration } = await uploadAudio(file, file.name)
      // The name of the local file stands in if the server returns an empty one. A duration of 0
      // means unknown, and the player then shows no length.
      onChoose({ id, url, filename: filename || file.name, duration: duration ?? 0 })
      toast.success('背景音乐已设置')
    } catch (failure) {
      // The log gets the technical cause, while the toast shows a message for the user, with a
      // general text to fall back on.
      appLogger.error('[Workout] 背景音乐上传失败', { error: failureText(failure) })
      toast.error(messageOf(failure, '音频上传失败'))
    }
  }
  return (
    <div className="grid grid-cols-2 gap-3">
      <input
        ref={input}
        type="file"
        accept="audio/*"
        hidden
        onChange={({ target }) => {
          // The file is read before the input is cleared. Clearing lets the user pick the same
          // file again, for example after a failed upload, since an unchanged value fires no
          // event.
          void upload(target.files?.[0])
          target.value = ''
        }}
      />
      <button type="button" disabled={isUploading} onClick={() => input.current?.click()} className={PICK_BUTTON}>
        {isUploading ? (
          <LoaderCircle size={16} className="animate-spin" aria-hidden />
        ) : (
          <Upload size={16} aria-hidden />
        )}
        {isUploading ? '上传中…' : '上传音频'}
      </button>
      <button type="button" onClick={() => setSheetOpen(true)} className={PICK_BUTTON}>
        <HardDrive size={16} aria-hidden />
        从网盘选择
      </button>
      <DriveMusicSheet open={isSheetOpen} onClose={() => setSheetOpen(false)} onChoose={onChoose} />
    </div>
  )
}
