import { useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { clampAssistantName, useAssistantName } from '@/services/assistantName'
import { HEADER_SIDE, HeaderTitle } from '@/ui/page/HeaderTitle'
import { useCall } from '../call/CallStore'
import { useCallController } from '../call/useCallController'
import { CallBackdrop } from './CallBackdrop'
import { CallControls } from './CallControls'
import { CallOrbStage } from './CallOrbStage'
import { CallTranscriptOverlay } from './CallTranscriptOverlay'
import './call.css'

const OVERLAY_KEY = 'call.textOverlayVisible'

/** The screen of a running call. It is always dark, whatever the theme. */
export function CallScreen({ sessionId }: { sessionId?: string }) {
  const call = useCallController(sessionId)
  const error = useCall(
    (state) => state.error ?? (state.isMicrophoneGone ? '麦克风不可用，请检查权限后重试' : undefined),
  )
  const [isTextShown, setTextShown] = useState(() => (keyValueStore.read(OVERLAY_KEY) ?? '1') === '1')
  const hasWords = useCall(
    ({ transcript, userAsr, assistantText, toolItems }) =>
      (isTextShown && Boolean(transcript.length || userAsr || assistantText || toolItems.length)) ||
      toolItems.some(({ approvalId }) => approvalId),
  )
  const [isReadingBack, setReadingBack] = useState(false)
  const toggleText = () => {
    keyValueStore.write(OVERLAY_KEY, isTextShown ? '0' : '1')
    setTextShown(!isTextShown)
    setReadingBack(false)
  }
  return (
    <main
      data-palette-preview="purple"
      data-preview-glass="on"
      data-reading-back={isReadingBack || undefined}
      data-is-text-shown={isTextShown || undefined}
      data-has-words={hasWords || undefined}
      className="call-screen"
    >
      <CallBackdrop />
      <CallOrbStage />
      <CallTranscriptOverlay isShown={isTextShown} onReadBack={setReadingBack} />
      <CallTopBar isTextShown={isTextShown} onToggleText={toggleText} />
      {/* Rendered even while empty, so that floating elements keep clear of this place and never cover a message. */}
      <div
        role="alert"
        data-keep-clear
        className="absolute inset-x-gutter top-[calc(var(--safe-area-top)+var(--header-height)+.5rem)] min-h-7.5"
      >
        {error && (
          <p className="mx-auto w-fit rounded-full bg-(--strip-conflict) px-4 py-1.5 text-center text-sm text-(--strip-foreground)">
            {error}
          </p>
        )}
      </div>
      <CallControls {...call} />
    </main>
  )
}

interface CallTopBarProps {
  isTextShown: boolean
  onToggleText: () => void
}

function CallTopBar({ isTextShown, onToggleText }: CallTopBarProps) {
  const name = useAssistantName()
  return (
    <header className="absolute inset-x-0 top-(--safe-area-top) flex h-header items-center px-gutter tablet:h-18 tablet:px-6">
      <div className={HEADER_SIDE} />
      <HeaderTitle title={clampAssistantName(name)} align="center" />
      <div className={`${HEADER_SIDE} justify-end`}>
        <button
          type="button"
          aria-label={isTextShown ? '隐藏对话文字' : '显示对话文字'}
          onClick={onToggleText}
          className="relative h-control-sm rounded-full bg-fill px-3.5 text-sm transition-colors after:absolute after:inset-x-0 after:-inset-y-1.5 hover:bg-fill-hover"
        >
          {isTextShown ? '隐藏' : '文字'}
        </button>
      </div>
    </header>
  )
}
