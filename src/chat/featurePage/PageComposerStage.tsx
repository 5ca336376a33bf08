import { useState, type Dispatch, type SetStateAction } from 'react'
import { flushSync } from 'react-dom'
import { attachSources } from '@/chat/engine/attachments/attachSources'
import { storeTurn } from '@/chat/engine/attachments/draftAttachments'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import { useChatAttachments, type ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useHasBackgroundWork } from '@/chat/engine/backgroundWork'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { storeVoiceForChat } from '@/chat/engine/voiceMessages/voiceOutbox'
import { InlineReadAloudBar } from '@/chat/readAloud/InlineReadAloudBar'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { LazyPageCompanion } from '@/chat/screen/companion/lazyCompanions'
import { AttachmentPickers } from '@/chat/screen/composer/attach/AttachmentPickers'
import { ChatComposer, type ChatComposerProps } from '@/chat/screen/composer/ChatComposer'
import { appendPromptText, queueChatHandoff } from '@/chat/screen/promptSheet/chatHandoff'
import { InspirationButton } from '@/chat/screen/promptSheet/InspirationButton'
import { InspirationSheet } from '@/chat/screen/promptSheet/InspirationSheet'
import { SelectedSkillChips } from '@/chat/skills/SelectedSkillChips'
import { useSelectedSkills } from '@/chat/skills/useSelectedSkills'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { getRouteInspiration, type InspirationScene } from './inspiration/pageScenes'
import { routeHint } from './inspiration/routeHint'

/**
 * For a page that sends plain texts itself. The chat still sends recordings, and messages with attachments or skills.
 */
interface LocalText extends Pick<ChatComposerProps, 'input' | 'onSend' | 'sendDisabled' | 'focusSignal'> {
  setInput: Dispatch<SetStateAction<string>>
  draftKey: string
}

export interface PageComposerStageProps extends Pick<ChatComposerProps, 'dockMode' | 'desktopPanelWidthClass'> {
  pathname: string
  /** The segment of the page that is shown. Each segment has its own draft and ideas. */
  segment?: string
  /** The placeholder and ideas of the composer. By default, those for `pathname` and `segment`. */
  scene?: InspirationScene
  /**
   * The chat that sends the message, its address, and the key under which it stores what isn't sent yet. Default: the
   * home chat.
   */
  handoff?: { sessionId: string; storageKey: string; href: string }
  localText?: LocalText
  /**
   * Called with every plain text before it is sent. Resolves to true if the page has used the text, for example as a
   * new record, and to false if the text has to be sent as usual. After a failure it resolves to undefined, and the
   * text stays in the field.
   */
  offerText?: (text: string) => Promise<boolean | undefined>
}

const closeKeyboard = () => {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

const SOURCES = attachSources({ takesAttachments: true, takesDriveItems: true })

/** Keeps the attachments while the user switches between the segments of the page. */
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
  const { pathname, segment, draftKey, attachments, handoff, localText, offerText } = props
  const scene = props.scene ?? getRouteInspiration(pathname, segment)
  const [ownInput, setOwnInput] = useState('')
  const { input, setInput } = localText ?? { input: ownInput, setInput: setOwnInput }
  const [focusSignal, setFocusSignal] = useState(0)
  const [showsIdeas, setShowsIdeas] = useState(false)
  /** The `scene` of the idea that was chosen last. It tells the assistant the topic of the message. */
  const [ideaScene, setIdeaScene] = useState<string>()
  const skills = useSelectedSkills()
  const hasExtras = attachments.hasAny || skills.slugs.length > 0
  const isOnView = useIsOnView()

  /** Removes the sent text from the field, but not what the user has written since. */
  const emptyField = () => setInput((current) => (current === input ? '' : current))
  const sendByChat = (voice?: VoiceRecordingResult): undefined => {
    const sessionId = handoff?.sessionId ?? DEFAULT_CHAT_SESSION_ID
    const storageKey = handoff?.storageKey ?? sessionId
    const isTaken = queueChatHandoff({
      ...attachments.waiting,
      prompt: input,
      voice,
      kept: voice
        ? storeVoiceForChat(voice, storageKey)
        : attachments.hasAny
          ? storeTurn(chatScopeKey({ sessionId: storageKey }), attachments.waiting, input.trim(), draftKey)
          : undefined,
      scene: ideaScene,
      skillSlugs: skills.slugs.length ? skills.slugs : undefined,
      targetSessionId: sessionId,
      draftKey,
    })
    if (!isTaken) return undefined
    // Empty the composer before the page is left. Otherwise the page would discard the attachments, which the
    // chat still has to send.
    flushSync(() => {
      attachments.handOver(attachmentIds(attachments.waiting))
      skills.clear()
      setIdeaScene(undefined)
      emptyField()
    })
    closeKeyboard()
    if (isOnView.current) appRouter.push(handoff?.href ?? '/')
    return undefined
  }
  const sendText = () => (localText ? localText.onSend() : sendByChat())
  const send = (): unknown => {
    if (hasExtras) return sendByChat()
    if (localText?.sendDisabled) return undefined
    if (!offerText) return sendText()
    return offerText(input).then((isUsed) => {
      if (isUsed === false) return sendText()
      if (isUsed) {
        emptyField()
        closeKeyboard()
      }
      return undefined
    })
  }
  const recording = useVoiceRecording({ onAudioReady: sendByChat })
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
        onSend={send}
        attachments={attachments}
        voice={{ recording, upload: uploadVoiceRecording }}
        dockMode={props.dockMode}
        desktopPanelWidthClass={props.desktopPanelWidthClass}
        skillChips={<SelectedSkillChips skills={skills.selected} onRemove={skills.remove} />}
        readAloudBar={<InlineReadAloudBar className="mb-2" />}
        inputRightSlot={
          <>
            <LazyPageCompanion
              action={recording.isRecording ? 'listen' : hasBackgroundWork ? 'work' : undefined}
              // The welcome is shown only once. The user could miss it while a message is read aloud, so it waits.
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
