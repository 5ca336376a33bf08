import { Suspense, useState, type ReactNode } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import { useReadAloudTextSheetStore } from '@/chat/readAloud/readAloudTextSheetStore'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { registerMessageSlots, type MessageActionsProps } from '@/chat/screen/messages/messageSlots'
import { useAssistantLaunchStore } from '@/chat/screen/promptSheet/assistantLaunch'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

/** Components of the chat that are rendered around every page. Each is loaded when it is first needed. */

const ReadAloudBar = lazyWithFallback(
  async () => (await import('@/chat/readAloud/FloatingReadAloudBar')).FloatingReadAloudBar,
)
const TextSheet = lazyWithFallback(
  async () => (await import('@/chat/screen/readAloud/ReadAloudTextSheet')).ReadAloudTextSheet,
)
const PromptSheet = lazyWithFallback(
  async () => (await import('@/chat/screen/promptSheet/AssistantPromptSheetHost')).AssistantPromptSheetHost,
)

function OnceNeeded({ isNeeded, children }: { isNeeded: boolean; children: ReactNode }) {
  const [wasNeeded, setWasNeeded] = useState(isNeeded)
  if (isNeeded && !wasNeeded) setWasNeeded(true)
  return wasNeeded && <Suspense>{children}</Suspense>
}

export const FloatingReadAloudBar = () => (
  <OnceNeeded isNeeded={useReadAloudStore(({ status }) => status !== 'idle')}>
    <ReadAloudBar />
  </OnceNeeded>
)

export const ReadAloudTextSheet = () => (
  <OnceNeeded isNeeded={useReadAloudTextSheetStore(({ open }) => open)}>
    <TextSheet />
  </OnceNeeded>
)

export const AssistantPromptSheetHost = () => (
  <OnceNeeded isNeeded={useAssistantLaunchStore(({ pending }) => pending !== null)}>
    <PromptSheet />
  </OnceNeeded>
)

const ActionBar = lazyWithFallback<MessageActionsProps>(
  async () => (await import('@/chat/screen/actions/MessageActionBar')).MessageActionBar,
  RegenerateButton,
)

registerMessageSlots({
  Actions: (props) => {
    const { message, showInlineFeedback } = props.item
    if (message.role === 'user') return null
    const isFinishedReply = showInlineFeedback && message.content && !message.isStreaming
    return (
      // As high as the action bar, so that the conversation doesn't move when the bar's code has loaded.
      <Suspense fallback={isFinishedReply && <div className="h-9" />}>
        <ActionBar {...props} />
      </Suspense>
    )
  },
})
