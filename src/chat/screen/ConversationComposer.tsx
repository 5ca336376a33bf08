import { useState } from 'react'
import { useStore } from 'zustand'
import { ChatHiddenFileInputs } from '@/chat/engine/attachments/ChatHiddenFileInputs'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useChatShareImport } from '@/chat/engine/attachments/useChatShareImport'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import { trimTrailingWhitespace } from '@/chat/engine/persistUserText'
import { restoreDraftAfterFailure } from '@/chat/engine/send/restoreDraftAfterFailure'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { InlineReadAloudBar } from '@/chat/readAloud/ReadAloudBar'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import { EditingBanner } from './banners'
import { ChatComposer, type ChatComposerProps } from './composer/ChatComposer'
import type { ComposerTextStore } from './composer/composerText'
import { useChatRequests } from './promptSheet/useChatRequests'

type FromComposer =
  | 'draftKey'
  | 'placeholder'
  | 'inputTopSlot'
  | 'inputRightSlot'
  | 'showCall'
  | 'onStartCall'
  | 'dockInline'
  | 'dockMode'
  | 'hasSidebarOffset'
  | 'desktopPanelWidthClass'

export interface ConversationComposerProps extends Pick<ChatComposerProps, FromComposer> {
  conversation: Conversation
  composer: ComposerTextStore
  edits: MessageEditActions
  /** Other pages may put words into this chat, or have it send them. */
  takesRequests?: boolean
}

/** Where one writes to a conversation. It keeps the text and the attachments until they have arrived. */
export function ConversationComposer(props: ConversationComposerProps) {
  const { conversation, composer, edits, draftKey, takesRequests = false, inputTopSlot } = props
  const { text, focusSignal, setText } = useStore(composer)
  const pending = useChatAttachments()
  const { pendingImages: images, pendingFiles: files } = pending
  const hasPending = images.length + files.length > 0
  /** Pictures go up while they still wait here. */
  const [isHandingOver, setIsHandingOver] = useState(false)

  const compose = (words: string): ComposedMessage => ({
    text: words,
    images,
    files,
    quoted: edits.quotedMessage,
    onShown: (attachmentIds) => {
      const waits = (item: { id: string }) =>
        attachmentIds ? !attachmentIds.includes(item.id) : ![...images, ...files].some(({ id }) => id === item.id)
      setIsHandingOver(false)
      // Whoever has written on while pictures went up keeps that.
      setText((current) => (current === words ? '' : current))
      edits.handleCancelQuote()
      edits.handleCancelEdit()
      pending.setPendingImages((all) => all.filter(waits))
      pending.setPendingFiles((all) => all.filter(waits))
    },
  })

  /** What does not arrive waits here again. */
  const deliver = async (message: ComposedMessage, sending: Promise<Undelivered | void>) => {
    let lost: Undelivered | void
    try {
      lost = await sending
    } catch (failure) {
      appLogger.error('[Chat] Failed to send', { error: failureText(failure) })
      lost = { isTextLost: true, attachmentIds: [...images, ...files].map(({ id }) => id) }
    }
    setIsHandingOver(false)
    const isLost = ({ id }: { id: string }) => lost?.attachmentIds?.includes(id) ?? false
    if (lost?.attachmentIds?.length) pending.takeBack(images.filter(isLost), files.filter(isLost))
    if (lost?.isTextLost) restoreDraftAfterFailure(draftKey, trimTrailingWhitespace(message.text))
  }

  const send = async () => {
    const words = trimTrailingWhitespace(text)
    const { editingMessageId } = edits
    const message = compose(text)
    if (editingMessageId && words && !hasPending && conversation.editMessage) {
      message.onShown!([])
      await deliver(message, conversation.editMessage(editingMessageId, words))
      return
    }
    setIsHandingOver(images.length > 0)
    let isShown = false
    const sendNow = async () => {
      const onShown: ComposedMessage['onShown'] = (attachmentIds) => {
        isShown = true
        message.onShown!(attachmentIds)
      }
      const lost = await conversation.send({ ...message, onShown })
      // Not every conversation tells when it has taken the message over.
      if (!isShown && !lost?.isTextLost) message.onShown!()
      return lost
    }
    await deliver(message, sendNow())
  }

  const recording = useVoiceRecording({
    onAudioReady: (made) => {
      const message = compose('')
      if (conversation.sendVoice) void deliver(message, conversation.sendVoice(made, message))
    },
  })
  useChatShareImport({ ...pending, enabled: takesRequests && !conversation.isInitializing, setInput: setText })
  const requestSignal = useChatRequests({
    enabled: takesRequests,
    sessionId: conversation.key,
    isReady: !conversation.isInitializing && !conversation.isReplying,
    setInput: setText,
    // What the user is writing meanwhile stays as it is.
    send: ({ prompt, scene }) => {
      const message = { text: prompt, scene }
      void deliver(message, conversation.send(message))
    },
  })

  const { work, uploadVoice } = conversation
  return (
    <>
      {conversation.takesAttachments && <ChatHiddenFileInputs pending={pending} />}
      <ChatComposer
        {...props}
        input={text}
        setInput={setText}
        voice={conversation.sendVoice && uploadVoice ? { recording, upload: uploadVoice } : undefined}
        attachments={conversation.takesAttachments ? pending : undefined}
        isLoading={conversation.isReplying}
        isUploading={isHandingOver || (hasPending && conversation.isUploading)}
        isCompressing={hasPending && conversation.isCompressing}
        onSend={() => void send()}
        onStop={conversation.stop}
        onStopWork={work?.stop}
        isStoppingWork={work?.isStopping}
        quotedMessage={edits.quotedMessage}
        onCancelQuote={edits.handleCancelQuote}
        replySuggestions={edits.editingMessageId ? null : conversation.replySuggestions}
        focusSignal={focusSignal + requestSignal}
        inputTopSlot={
          <>
            <InlineReadAloudBar className="mb-2" />
            {edits.editingMessageId && <EditingBanner onCancel={edits.handleCancelEdit} />}
            {typeof inputTopSlot === 'function' ? inputTopSlot({ setInput: setText }) : inputTopSlot}
          </>
        }
      />
    </>
  )
}
