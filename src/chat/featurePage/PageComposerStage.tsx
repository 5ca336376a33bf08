import { useState } from 'react'
import { flushSync } from 'react-dom'
import { attachSources } from '@/chat/engine/attachments/attachSources'
import { keepTurn } from '@/chat/engine/attachments/keptAttachments'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import { useChatAttachments, type ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useHasBackgroundWork } from '@/chat/engine/backgroundWork'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { keepForChat } from '@/chat/engine/voiceMessages/voiceOutbox'
import { InlineReadAloudBar } from '@/chat/readAloud/InlineReadAloudBar'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { PagePerch } from '@/chat/screen/companion/ComposerPerch'
import { AttachmentPickers } from '@/chat/screen/composer/attach/AttachmentPickers'
import { ChatComposer, type ChatComposerProps } from '@/chat/screen/composer/ChatComposer'
import { appendPromptText, queueChatHandoff } from '@/chat/screen/promptSheet/chatHandoff'
import { InspirationButton } from '@/chat/screen/promptSheet/InspirationButton'
import { InspirationSheet } from '@/chat/screen/promptSheet/InspirationSheet'
import { SelectedSkillChips } from '@/chat/skills/SelectedSkillChips'
import { useSelectedSkills } from '@/chat/skills/useSelectedSkills'
import { appRouter } from '@/core/navigation/appRouter'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { getRouteInspiration, type InspirationScene } from './inspiration/pageScenes'
import { routeHint } from './inspiration/routeHint'

/** The page keeps the words and sends them itself, as long as nothing else goes along. */
interface LocalText extends Pick<ChatComposerProps, 'input' | 'setInput' | 'onSend' | 'sendDisabled' | 'focusSignal'> {
  draftKey: string
}

export interface PageComposerStageProps extends Pick<ChatComposerProps, 'dockMode' | 'desktopPanelWidthClass'> {
  pathname: string
  /** What of the page is on view. Each has its own words and ideas. */
  segment?: string
  /** Otherwise the one that belongs to page and segment. */
  scene?: InspirationScene
  /** Which chat takes the message over, and where it is; otherwise the home chat. */
  handoff?: { sessionId: string; href: string }
  localText?: LocalText
}

const SOURCES = attachSources({ takesAttachments: true, takesDriveItems: true })

/** Keeps what was attached while the user looks at other segments of the page. */
export function PageComposerStage(props: PageComposerStageProps) {
  const { pathname, segment = '', localText } = props
  const attachments = useChatAttachments(SOURCES)
  const draftKey = localText?.draftKey ?? `page-composer:${pathname}:${segment}`
  return <SegmentComposer key={draftKey} {...props} segment={segment} draftKey={draftKey} attachments={attachments} />
}

interface SegmentComposerProps extends PageComposerStageProps {
  segment: string
  draftKey: string
  attachments: ChatAttachments
}

function SegmentComposer(props: SegmentComposerProps) {
  const { pathname, segment, draftKey, attachments, handoff, localText } = props
  const scene = props.scene ?? getRouteInspiration(pathname, segment)
  const [ownInput, setOwnInput] = useState('')
  const { input, setInput } = localText ?? { input: ownInput, setInput: setOwnInput }
  const [focusSignal, setFocusSignal] = useState(0)
  const [showsIdeas, setShowsIdeas] = useState(false)
  /** Of the idea that was taken last. */
  const [ideaScene, setIdeaScene] = useState<string>()
  const skills = useSelectedSkills()
  const hasExtras = attachments.hasAny || skills.slugs.length > 0

  const send = (voice?: VoiceRecordingResult): unknown => {
    if (localText && !voice && !hasExtras) return localText.sendDisabled ? undefined : localText.onSend()
    const sessionId = handoff?.sessionId ?? DEFAULT_CHAT_SESSION_ID
    const isTaken = queueChatHandoff({
      ...attachments.waiting,
      prompt: input,
      voice,
      kept: voice
        ? keepForChat(voice, sessionId)
        : attachments.hasAny
          ? keepTurn(chatScopeKey({ sessionId }), attachments.waiting, input.trim(), draftKey)
          : undefined,
      scene: ideaScene,
      skillSlugs: skills.slugs.length ? skills.slugs : undefined,
      targetSessionId: sessionId,
      draftKey,
    })
    if (!isTaken) return undefined
    // Before the page is left: it would take down with it what it still holds.
    flushSync(() => {
      attachments.handOver(attachmentIds(attachments.waiting))
      skills.clear()
      setIdeaScene(undefined)
      setInput('')
    })
    // The soft keyboard closes.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    appRouter.push(handoff?.href ?? '/')
    return undefined
  }
  const recording = useVoiceRecording({ onAudioReady: send })
  const { uploadVoiceRecording } = useMediaUpload()
  const isReading = useReadAloudStore(({ status }) => status !== 'idle')
  const hasBackgroundWork = useHasBackgroundWork()
  const hasIdeas = scene.inspirationItems.length > 0 || scene.recommendSkills
  return (
    <>
      <AttachmentPickers attachments={attachments} skills={skills} />
      <ChatComposer
        input={input}
        setInput={setInput}
        draftKey={draftKey}
        placeholder={scene.placeholder}
        focusSignal={focusSignal + (localText?.focusSignal ?? 0)}
        sendDisabled={localText?.sendDisabled && !hasExtras}
        onSend={() => send()}
        attachments={attachments}
        voice={{ recording, upload: uploadVoiceRecording }}
        dockMode={props.dockMode}
        desktopPanelWidthClass={props.desktopPanelWidthClass}
        skillChips={<SelectedSkillChips skills={skills.selected} onRemove={skills.remove} />}
        readAloudBar={<InlineReadAloudBar className="mb-2" />}
        inputRightSlot={
          <>
            <PagePerch
              action={recording.isRecording ? 'listen' : hasBackgroundWork ? 'work' : undefined}
              // It is said once, and waits until it can be heard.
              welcome={
                isReading
                  ? undefined
                  : {
                      scope: `${pathname}:${segment}`,
                      message: scene.welcomeMessage ?? routeHint(pathname, segment),
                    }
              }
              onOpenInspiration={hasIdeas ? () => setShowsIdeas(true) : undefined}
            />
            {hasIdeas && <InspirationButton onClick={() => setShowsIdeas(true)} />}
          </>
        }
      />
      <InspirationSheet
        open={showsIdeas}
        onClose={() => setShowsIdeas(false)}
        items={scene.inspirationItems}
        recommendContext={scene.recommendSkills ? { query: input, scene: segment } : undefined}
        onPickSkills={skills.add}
        onPick={(item) => {
          setShowsIdeas(false)
          if (item.scene) setIdeaScene(item.scene)
          setInput(appendPromptText(input, item.prompt))
          setFocusSignal((signal) => signal + 1)
        }}
      />
    </>
  )
}
