/*
 * Sets up the shared chat screen for tasks and projects and adds a quick message entry to it.
 * Running that entry opens a sheet above the input field, next to what the caller shows there, and
 * a prompt picked in the sheet goes to `setInput`.
 */
import { Zap } from 'lucide-react'
import { useState, type ComponentProps, type ReactNode } from 'react'
import { ShareableChatView } from '@/chat/screen/ShareableChatView'
import { TaskQuickMessagesSheet } from '../quickMessages/TaskQuickMessagesSheet'

/**
 * Both omitted props are set after the spread below, so a value from the caller would be
 * overwritten.
 */
interface TaskChatViewProps extends Omit<ComponentProps<typeof ShareableChatView>, 'inputTopSlot' | 'attachEntries'> {
  /** Shown above the input field. */
  aboveInput: ReactNode
}

/** The conversation with a task or a project. Each message shows its time, and replies can't be rated. */
export function TaskChatView({ aboveInput, ...props }: TaskChatViewProps) {
  const [showsQuick, setShowsQuick] = useState(false)
  return (
    <ShareableChatView
      {...props}
      showHeader={false}
      showCall={false}
      hasSidebarOffset={false}
      dockInline
      messageAreaClassName="pt-3"
      alwaysShowTimestamp
      disableFeedback
      enableSaveAsNote={false}
      attachEntries={[{ label: '快捷消息', icon: Zap, run: () => setShowsQuick(true) }]}
      inputTopSlot={({ setInput }) => (
        <div className="mb-2 grid gap-2 empty:hidden">
          {aboveInput}
          {showsQuick && <TaskQuickMessagesSheet onClose={() => setShowsQuick(false)} onPickPrompt={setInput} />}
        </div>
      )}
    />
  )
}
