import { Mic } from 'lucide-react'
import { useEffect, useRef, useState, type PointerEvent } from 'react'
import { useSpokenText } from '@/chat/engine/voiceMessages/useSpokenText'
import { useKeyboardInset } from '@/chat/screen/composer/useKeyboardInset'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'

const CANCEL_SLIDE_PX = 60

/**
 * The button for voice search. It records while the user holds it down, and searches when the user lets go. If the
 * finger has slid up by then, the recording is discarded.
 */
export function VoiceSearchBar({ onText }: { onText: (text: string) => void }) {
  const isHere = useRef(false)
  useEffect(() => {
    isHere.current = true
    return () => {
      isHere.current = false
    }
  }, [])
  const { isRecording, isTranscribing, recordingTime, startRecording, stopRecording } = useSpokenText({
    // The recognised text is ignored if the user has typed something or left the page meanwhile. Both unmount this
    // button.
    onText: (text) => isHere.current && onText(text),
    failure: '语音搜索失败',
  })
  const covered = useKeyboardInset()
  const pressedAt = useRef(0)
  const [isCancelled, setCancelled] = useState(false)
  /** Whether the finger has slid up far enough to cancel. Always false for a mouse, which easily moves by accident. */
  const isSlidUp = ({ clientY, pointerType }: PointerEvent): boolean =>
    pointerType !== 'mouse' && pressedAt.current - clientY > CANCEL_SLIDE_PX
  return (
    <div
      // Keeps the button above the phone's keyboard, which covers the page in some browsers.
      style={{ bottom: covered }}
      className="sticky z-10 mt-auto flex justify-center pt-2 pb-[calc(var(--safe-area-bottom)+1rem)]"
    >
      <button
        type="button"
        data-surface="raised"
        data-keep-clear="edge"
        disabled={isTranscribing}
        onPointerDown={(event) => {
          event.currentTarget.setPointerCapture(event.pointerId)
          pressedAt.current = event.clientY
          setCancelled(false)
          void startRecording()
        }}
        onPointerMove={(event) => setCancelled(isSlidUp(event))}
        // Call this even if the microphone is still starting. Otherwise the recording would go on after a short press.
        onPointerUp={(event) => stopRecording(isSlidUp(event))}
        onPointerCancel={() => stopRecording(true)}
        onContextMenu={(event) => event.preventDefault()}
        // With the keyboard (`detail` is 0), one press starts the recording and the next one ends it.
        onClick={({ detail }) => detail === 0 && void (isRecording ? stopRecording(false) : startRecording())}
        className={cn(
          'ui-control flex h-12 w-full max-w-80 touch-none items-center justify-center gap-2 rounded-full text-sm select-none',
          isRecording && (isCancelled ? 'text-destructive' : 'text-primary'),
        )}
      >
        {isTranscribing ? <Spinner /> : <Mic size={18} aria-hidden />}
        {isTranscribing
          ? '正在识别...'
          : !isRecording
            ? '按住说话，语音搜索'
            : isCancelled
              ? '松开取消'
              : `松开搜索 ${Math.floor(recordingTime)}″`}
      </button>
    </div>
  )
}
