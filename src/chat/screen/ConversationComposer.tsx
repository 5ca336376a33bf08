import { useStore } from 'zustand'
import { attachSources } from '@/chat/engine/attachments/attachSources'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useChatShareImport } from '@/chat/engine/attachments/useChatShareImport'
import type { Conversation } from '@/chat/engine/Conversation'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { InlineReadAloudBar } from '@/chat/readAloud/InlineReadAloudBar'
import { SelectedSkillChips } from '@/chat/skills/SelectedSkillChips'
import { useSelectedSkills, type SelectedSkill } from '@/chat/skills/useSelectedSkills'
import { isDefaultChatSession } from '@/core/navigation/chatLinks'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import { EditingBanner } from './banners'
import { AttachmentPickers } from './composer/attach/AttachmentPickers'
import { ChatComposer, type ChatComposerProps } from './composer/ChatComposer'
import type { ComposerTextStore } from './composer/composerText'
import { useDelivery } from './composer/useDelivery'
import { useChatRequests } from './promptSheet/useChatRequests'
import { WaitingHandoffs } from './promptSheet/WaitingHandoffs'

type FromComposer =
  | 'draftKey'
  | 'placeholder'
  | 'inputTopSlot'
  | 'inputRightSlot'
  | 'fieldRightSlot'
  | 'onPickFromDrive'
  | 'attachEntries'
  | 'showCall'
  | 'onStartCall'
  | 'isCompanionAway'
  | 'dockInline'
  | 'dockMode'
  | 'hasSidebarOffset'
  | 'desktopPanelWidthClass'

/** Skills that the component around the composer manages itself. The selected ones are sent with every message. */
export interface HostSkills {
  selected: readonly SelectedSkill[]
  /** Called from the "+" menu, to let the user choose skills. */
  open: () => void
  remove: (slug: string) => void
}

export interface ConversationComposerProps extends Pick<ChatComposerProps, FromComposer> {
  conversation: Conversation
  composer: ComposerTextStore
  edits: MessageEditActions
  /** Lets other pages write text into this composer, or send messages through it. */
  takesRequests?: boolean
  /** If set, these skills are sent instead of those that the user has selected for the assistant. */
  skills?: HostSkills
}

/** The composer of a conversation. It keeps the text and the attachments until the server has them. */
export function ConversationComposer(props: ConversationComposerProps) {
  const { conversation, composer, edits, draftKey, takesRequests = false, inputTopSlot } = props
  const { text, focusSignal, setText } = useStore(composer)
  const { skills: hostSkills } = props
  const takesSkills = conversation.takesSkills || hostSkills !== undefined
  const { onPickFromDrive: openDrive } = props
  const attachments = useChatAttachments(attachSources({ ...conversation, takesSkills }, openDrive !== undefined), {
    openSkills: hostSkills?.open,
    openDrive,
    scope: conversation.takesAttachments ? draftKey : undefined,
  })
  const ownSkills = useSelectedSkills()
  const skills = hostSkills ?? ownSkills
  const skillSlugs = skills.selected.map(({ slug }) => slug)
  const delivery = useDelivery({ conversation, composer, edits, attachments, skillSlugs, draftKey })
  const recording = useVoiceRecording({ onAudioReady: (made) => void delivery.sendVoice(made) })
  useChatShareImport({
    ...attachments,
    enabled: takesRequests && isDefaultChatSession(conversation.key) && !conversation.isInitializing,
    setInput: setText,
  })
  const isReady = !conversation.isInitializing && !conversation.isReplying
  const requestSignal = useChatRequests({
    enabled: takesRequests,
    sessionId: conversation.key,
    isReady,
    setInput: setText,
    send: delivery.sendFromElsewhere,
  })

  const { work, uploadVoice } = conversation
  return (
    <>
      {conversation.takesAttachments && <AttachmentPickers attachments={attachments} skills={ownSkills} />}
      <ChatComposer
        {...props}
        input={text}
        setInput={setText}
        interruptedText={edits.interruptedText}
        voice={conversation.sendVoice && uploadVoice ? { recording, upload: uploadVoice } : undefined}
        attachments={conversation.takesAttachments ? attachments : undefined}
        isLoading={conversation.isReplying}
        fileProgress={delivery.progress}
        isUploading={delivery.isSending || (attachments.hasAny && conversation.isUploading)}
        isCompressing={attachments.hasAny && conversation.isCompressing}
        onSend={delivery.send}
        onStop={conversation.stop}
        onStopWork={work?.stop}
        isStoppingWork={work?.isStopping}
        quotedMessage={edits.quotedMessage}
        onCancelQuote={edits.handleCancelQuote}
        replySuggestions={edits.editingMessageId ? null : conversation.replySuggestions}
        focusSignal={focusSignal + requestSignal}
        skillChips={<SelectedSkillChips skills={skills.selected} onRemove={skills.remove} />}
        readAloudBar={<InlineReadAloudBar className="mb-2" />}
        inputTopSlot={
          <>
            {takesRequests && (!isReady || delivery.isSending) && <WaitingHandoffs sessionId={conversation.key} />}
            {edits.editingMessageId && <EditingBanner onCancel={edits.handleCancelEdit} />}
            {typeof inputTopSlot === 'function' ? inputTopSlot({ setInput: setText }) : inputTopSlot}
          </>
        }
      />
    </>
  )
}
