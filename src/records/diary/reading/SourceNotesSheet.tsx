import { useEffect, useState } from 'react'
import { normalizeChatMessages } from '@/chat/engine/messages/normalizeChatMessages'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import type { ChatHistoryItem, ChatMessage } from '@/chat/engine/types'
import { ChatMessageList } from '@/chat/screen/messages/ChatMessageList'
import { MessageApi } from '@/services/MessageApi'
import { VelmorineNote } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { Spinner } from '@/ui/page/Spinner'
import '@/chat/screen/chat.css'

interface SourceNotesSheetProps {
  /** Undefined while the sheet is closed. */
  ids: readonly string[] | undefined
  onClose: () => void
}

/** The jottings from which a paragraph was made. */
export const SourceNotesSheet = ({ ids, onClose }: SourceNotesSheetProps) => (
  <BottomSheet
    open={ids !== undefined}
    onClose={onClose}
    title="这段的随记"
    ariaLabel="这一段对应的随记"
    subtitle="来自当天的随记原文"
  >
    {ids && <SourceNotes key={ids.join()} ids={ids} />}
  </BottomSheet>
)

function SourceNotes({ ids }: { ids: readonly string[] }) {
  const [notes, setNotes] = useState<ChatMessage[]>()
  const voices = useVoicePlayback()
  useEffect(() => {
    let hasLeft = false
    void readNotes(ids).then((found) => !hasLeft && setNotes(found))
    return () => {
      hasLeft = true
    }
  }, [ids])
  if (!notes)
    return (
      <p role="status" className="flex items-center justify-center gap-2 py-10 text-sm text-muted-foreground">
        <Spinner />
        正在读取随记
      </p>
    )
  if (!notes.length) return <EmptyState icon={VelmorineNote} title="这段的随记已被删除或不可见" />
  return (
    <ChatMessageList
      {...voices.listProps}
      messages={notes}
      showGoalReference={false}
      disableFeedback
      maxWidthClass="max-w-[88%]"
    />
  )
}

/** Oldest first. Jottings that can't be loaded are left out. */
async function readNotes(ids: readonly string[]): Promise<ChatMessage[]> {
  const found = await Promise.all(ids.map((id) => MessageApi.getById(id).catch(() => undefined)))
  const notes = found.filter((note) => note !== undefined)
  const writtenAt = ({ createdAt, timestamp }: (typeof notes)[number]) => Date.parse(createdAt ?? timestamp)
  notes.sort((a, b) => writtenAt(a) - writtenAt(b))
  return normalizeChatMessages(notes as unknown as ChatHistoryItem[])
}
