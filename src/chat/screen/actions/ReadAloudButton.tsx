import { AudioLines, LoaderCircle, Play, Volume2 } from 'lucide-react'
import { useEffect } from 'react'
import { readAloud } from '@/chat/readAloud/readAloud'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { cn } from '@/ui/cn'
import { MessageActionButton } from './MessageActionButton'

const STATES = {
  idle: { label: '朗读', Icon: Volume2 },
  loading: { label: '取消朗读', Icon: LoaderCircle },
  playing: { label: '停止朗读', Icon: AudioLines },
  paused: { label: '继续朗读', Icon: Play },
}

interface ReadAloudButtonProps {
  messageId: string
  content: string
  isInMenu?: boolean
  onAction?: () => void
}

/** Reads a message aloud. Pressed again, it stops the reading, or resumes it after a pause. */
export function ReadAloudButton({ messageId, content, isInMenu, onAction }: ReadAloudButtonProps) {
  const status = useReadAloudStore((state) => (state.messageId === messageId ? state.status : 'idle'))
  const { label, Icon } = STATES[status]
  useEffect(() => readAloud.stopIfEdited(messageId, content), [messageId, content])
  return (
    <MessageActionButton
      label={label}
      caption={isInMenu ? label : undefined}
      isPressed={status === 'playing' || status === 'paused'}
      isBusy={status === 'loading'}
      onClick={() => {
        readAloud.toggle(messageId, content)
        onAction?.()
      }}
    >
      <Icon
        size={16}
        aria-hidden
        className={cn(status === 'loading' && 'animate-spin', status === 'playing' && !isInMenu && 'animate-breathe')}
      />
    </MessageActionButton>
  )
}
