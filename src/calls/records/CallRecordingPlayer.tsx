import { CardSound } from '@/media/audio/CardSound'

interface CallRecordingPlayerProps {
  audioUrl: string
  callSeconds: number
}

/** Plays the recording of a whole call. */
export const CallRecordingPlayer = ({ audioUrl, callSeconds }: CallRecordingPlayerProps) => (
  <CardSound
    url={audioUrl}
    expectedSeconds={callSeconds}
    playLabel="播放录音"
    pauseLabel="暂停录音"
    failed="[CallCard] 播放通话录音失败"
    className="text-xs"
  >
    <span>完整通话录音</span>
  </CardSound>
)
