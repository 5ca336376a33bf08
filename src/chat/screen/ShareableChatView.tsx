import { ChatView, type ChatViewProps } from './ChatView'
import { useDiaryPaneOpen } from './dock/useDiaryPaneOpen'
import { ShareSelectionBar } from './messages/selection/ShareSelectionBar'
import { useMessageSelection } from './messages/selection/useMessageSelection'

type OwnSelection = 'selectionMode' | 'selectedMessageIds' | 'onToggleSelect' | 'onEnterSelection'

/** A conversation of which parts can be shared. */
export const ShareableChatView = (props: Omit<ChatViewProps, OwnSelection>) => (
  <Conversation key={props.conversation.key} {...props} />
)

function Conversation(props: Omit<ChatViewProps, OwnSelection>) {
  const selection = useMessageSelection()
  const isDiaryBeside = useDiaryPaneOpen()
  return (
    <>
      <ChatView
        {...props}
        isComposerHidden={isDiaryBeside}
        selectionMode={selection.selectionMode}
        selectedMessageIds={selection.selectedMessageIds}
        onToggleSelect={selection.toggleSelectedMessage}
        onEnterSelection={selection.enterSelection}
      />
      {selection.selectionMode && (
        <ShareSelectionBar selection={selection} desktopPanelWidthClass={props.desktopPanelWidthClass} />
      )}
    </>
  )
}
