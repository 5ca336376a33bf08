/*
 * Lets the user ask about a text while it is being read aloud, by typing or by recording. It holds
 * no conversation: `send` queues the question as a handoff, empties the input, calls `onSent` and
 * then goes to the home page, where the chat continues. The prompts derived from the text are only
 * written into the input, so the user can still edit them before sending.
 */
import { useState } from 'react'
import { storeVoiceForChat } from '@/chat/engine/voiceMessages/voiceOutbox'
import { readAloudPresets } from '@/chat/readAloud/readAloudPresets'
import { ChatComposer } from '@/chat/screen/composer/ChatComposer'
import { appendPromptText, queueChatHandoff } from '@/chat/screen/promptSheet/chatHandoff'
import { InspirationButton } from '@/chat/screen/promptSheet/InspirationButton'
import { InspirationSheet } from '@/chat/screen/promptSheet/InspirationSheet'
import { appRouter } from '@/core/navigation/appRouter'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'

/**
 * The composer and the handoff must name the same draft, so both use this key.
 */
const DRAFT_KEY = 'read-aloud'

interface ReadAloudComposerProps {
  text: string
  /** Called when the message has been handed to the home chat. */
  onSent: () => void
}

/** A composer for questions about the text that is read aloud. The conversation continues in the home chat. */
export function ReadAloudComposer({ text, onSent }: ReadAloudComposerProps) {
  const [input, setInput] = useState('')
  const [focusSignal, setFocusSignal] = useState(0)
  const [showsPresets, setShowsPresets] = useState(false)
  const presets = readAloudPresets(text)

  // A recording is stored for the default session before it is queued, because the handoff also
  // carries the result, `kept`. The send button passes no recording, so `kept` is then undefined.
  const send = (voice?: VoiceRecordingResult) => {
    const kept = voice && storeVoiceForChat(voice, DEFAULT_CHAT_SESSION_ID)
    // If the handoff isn't accepted, the input and the page stay as they are and `onSent` isn't
    // called.
    if (!queueChatHandoff({ prompt: input, voice, kept, draftKey: DRAFT_KEY })) return
    setInput('')
    onSent()
    if (window.location.pathname !== '/') appRouter.push('/')
  }
  // A finished recording goes straight to `send`, together with whatever text is in the input at
  // that time.
  const recording = useVoiceRecording({ onAudioReady: send })
  const { uploadVoiceRecording } = useMediaUpload()
  return (
    <>
      <ChatComposer
        input={input}
        setInput={setInput}
        draftKey={DRAFT_KEY}
        placeholder="和管家聊聊这段内容…"
        focusSignal={focusSignal}
        onSend={() => send()}
        voice={{ recording, upload: uploadVoiceRecording }}
        dockInline
        hasSidebarOffset={false}
        showCall={false}
        hasBigEditor={false}
        inputRightSlot={presets.length > 0 && <InspirationButton onClick={() => setShowsPresets(true)} />}
      />
      <InspirationSheet
        open={showsPresets}
        onClose={() => setShowsPresets(false)}
        items={presets}
        layerClassName="z-picker"
        onPick={({ prompt }) => {
          setShowsPresets(false)
          setInput(appendPromptText(input, prompt))
          // A number that grows, unlike a flag, changes again with every further prompt that is
          // picked.
          setFocusSignal(focusSignal + 1)
        }}
      />
    </>
  )
}
