import { useEffect, useState } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { ChatView } from '@/chat/screen/ChatView'
import { useDiaryPaneOpen } from '@/chat/screen/dock/useDiaryPaneOpen'
import { useAssistantLaunchStore, type AssistantLaunch } from '@/chat/screen/promptSheet/assistantLaunch'
import { appendPromptText } from '@/chat/screen/promptSheet/chatHandoff'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

/**
 * Opens a chat over the current page when that page suggests a prompt. On "/" the chat there takes the prompt instead.
 */
export function AssistantPromptSheetHost() {
  const isDiaryBeside = useDiaryPaneOpen()
  const isHome = usePathname() === '/' && !isDiaryBeside
  const pending = useAssistantLaunchStore((state) => state.pending)
  const [launch, setLaunch] = useState<AssistantLaunch>()
  const [isOpen, setIsOpen] = useState(false)
  if (pending && !isHome && pending !== launch) {
    setLaunch(pending)
    setIsOpen(true)
  }
  useEffect(() => {
    if (launch) useAssistantLaunchStore.getState().consume(launch.nonce)
  }, [launch])
  return launch && <AssistantPromptSheet open={isOpen && !isHome} onClose={() => setIsOpen(false)} launch={launch} />
}

interface AssistantPromptSheetProps {
  open: boolean
  onClose: () => void
  launch: AssistantLaunch
}

function AssistantPromptSheet({ open, onClose, launch }: AssistantPromptSheetProps) {
  const { nonce } = launch
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title="和岚汐聊聊"
      subtitle="已为你写好一句话，确认后发送"
      description="和岚汐的助理会话，已预填提示词"
      className="data-[sheet-presentation=bottom]:h-[90dvh] data-[sheet-presentation=bottom]:max-h-none"
      contentClassName="flex flex-col overflow-hidden p-0"
    >
      {/* `translate-z-0` makes the composer dock to the lower edge of this box instead of the window's. */}
      <div className="relative flex min-h-0 flex-1 translate-z-0 flex-col border-t border-border bg-background">
        <PromptedChat key={nonce} {...launch} />
      </div>
    </BottomSheet>
  )
}

const DRAFT_KEY = 'assistant:prompt-sheet'

/**
 * The prompt with which the sheet was last opened. A draft that is still equal to it isn't the user's own text, and may
 * be replaced.
 */
let lastPrompt = ''

function initialTextFor(prompt: string): string {
  const draft = readChatDraft(DRAFT_KEY)
  const kept = draft && !draft.sending ? draft.text : ''
  const isOwn = kept.trim() !== lastPrompt
  lastPrompt = prompt
  return isOwn ? appendPromptText(kept, prompt) : prompt
}

function PromptedChat({ scene, prompt }: AssistantLaunch) {
  const [initialDraft] = useState(() => initialTextFor(prompt))
  const conversation = useAssistantConversation({
    sessionId: DEFAULT_CHAT_SESSION_ID,
    ...(scene && { scene, scenePrompt: prompt }),
  })
  return (
    <ChatView
      conversation={conversation}
      draftKey={DRAFT_KEY}
      initialDraft={initialDraft}
      showHeader={false}
      hasSidebarOffset={false}
      dockInline
      messageAreaClassName="pt-4"
      placeholder="和岚汐聊聊…"
    />
  )
}
