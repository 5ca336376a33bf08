import { Mic, MicOff, PhoneOff, Volume2, VolumeX, type LucideIcon } from 'lucide-react'
import { formatMediaClock } from '@/media/video/videoTexts'
import { cn } from '@/ui/cn'
import { useCall } from '../call/CallStore'

interface CallControlsProps {
  toggleMute: () => void
  endCall: () => void
  toggleSpeaker: () => void
}

export function CallControls({ toggleMute, endCall, toggleSpeaker }: CallControlsProps) {
  const seconds = useCall((state) => state.durationSec)
  const isEnded = useCall((state) => state.status === 'ended')
  const muted = useCall((state) => state.muted)
  const isMicrophoneGone = useCall((state) => state.isMicrophoneGone)
  const isSilent = muted || isMicrophoneGone
  const speakerOn = useCall((state) => state.speakerOn)
  return (
    <footer className="call-keys absolute inset-x-0 bottom-[calc(var(--safe-area-bottom)+1.5rem)] grid justify-items-center gap-3.5 tablet:bottom-8">
      <p className="text-sm text-muted-foreground tabular-nums">{isEnded ? '通话已结束' : formatMediaClock(seconds)}</p>
      <div className="flex items-center gap-[min(2.25rem,10vw)]">
        <CallButton
          icon={isSilent ? MicOff : Mic}
          label={isMicrophoneGone ? '重新打开麦克风' : muted ? '取消静音' : '静音'}
          isLit={isSilent}
          onClick={toggleMute}
        />
        <CallButton
          icon={PhoneOff}
          label="挂断"
          onClick={endCall}
          className="size-18 bg-(--strip-conflict) text-(--strip-foreground) [&_svg]:size-7"
        />
        <CallButton
          icon={speakerOn ? Volume2 : VolumeX}
          label={speakerOn ? '关闭扬声器' : '开启扬声器'}
          isLit={speakerOn}
          onClick={toggleSpeaker}
        />
      </div>
    </footer>
  )
}

interface CallButtonProps {
  icon: LucideIcon
  label: string
  isLit?: boolean
  onClick: () => void
  className?: string
}

const CallButton = ({ icon: Icon, label, isLit = false, onClick, className }: CallButtonProps) => (
  <button
    type="button"
    aria-label={label}
    onClick={onClick}
    className={cn(
      'ui-pressable grid size-14 place-items-center rounded-full bg-muted text-foreground [&_svg]:size-6',
      isLit && 'call-lit',
      className,
    )}
  >
    <Icon aria-hidden />
  </button>
)
