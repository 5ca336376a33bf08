import { Suspense, useEffect, useEffectEvent } from 'react'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { ChatView, type ChatViewProps } from './ChatView'
import { useDiaryPaneOpen } from './dock/useDiaryPaneOpen'
import { useMessageSelection } from './messages/selection/useMessageSelection'

const ShareSelectionBar = lazyWithFallback(
  async () => (await import('./messages/selection/ShareSelectionBar')).ShareSelectionBar,
)

/** The current selection of messages, for the header of the page around the chat. */
export interface PickedMessages {
  count: number
  exit: () => void
}

type OwnSelection = 'selectionMode' | 'selectedMessageIds' | 'onToggleSelect' | 'onEnterSelection'

interface ShareableChatViewProps extends Omit<ChatViewProps, OwnSelection> {
  /** For a page whose header shows the selection and can end it. Called with undefined when the selection has ended. */
  onSelectionChange?: (picked?: PickedMessages) => void
}

/** A chat in which the user can select messages and share them. */
export const ShareableChatView = (props: ShareableChatViewProps) => (
  <Conversation key={props.conversation.key} {...props} />
)

function Conversation({ onSelectionChange, ...props }: ShareableChatViewProps) {
  const selection = useMessageSelection()
  const { selectionMode, selectedMessageIds, exitSelection } = selection
  const isDiaryBeside = useDiaryPaneOpen()
  const reportSelection = useEffectEvent((count?: number) =>
    onSelectionChange?.(count === undefined ? undefined : { count, exit: exitSelection }),
  )
  const count = selectionMode ? selectedMessageIds.length : undefined
  useEffect(() => {
    if (count === undefined) return undefined
    reportSelection(count)
    return () => reportSelection()
  }, [count])
  return (
    <>
      <ChatView
        {...props}
        isComposerHidden={isDiaryBeside}
        selectionMode={selectionMode}
        selectedMessageIds={selectedMessageIds}
        onToggleSelect={selection.toggleSelectedMessage}
        onEnterSelection={selection.enterSelection}
      />
      <Suspense>
        {selectionMode && (
          <ShareSelectionBar
            selection={selection}
            hasCancel={!onSelectionChange}
            desktopPanelWidthClass={props.desktopPanelWidthClass}
          />
        )}
      </Suspense>
    </>
  )
}
