import { NotebookPen, Sparkles } from 'lucide-react'
import { useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { routeScopeKey } from '@/chat/engine/scopeKeys'
import { ChatView } from '@/chat/screen/ChatView'
import { useToday } from '@/core/activity/useToday'
import { formatDateKey } from '@/core/text/dateTexts'
import { Button } from '@/ui/form/Button'
import { jottingTime, type Jotting } from '../../jottings/list/jotting'
import { mergeJottings } from '../../jottings/list/mergeJottings'
import { useJottings } from '../../jottings/useJottings'
import type { DiaryWriter } from '../DiaryWriter'
import '../../jottings/jottings.css'

interface DiaryDayNotesViewProps {
  writer: DiaryWriter
  /** YYYY-MM-DD */
  date: string
}

const dayOf = (jotting: Jotting): string => jotting.date?.slice(0, 10) ?? formatDateKey(jottingTime(jotting))

/**
 * The jottings of a day, a composer for the next one, and a button with which the assistant writes a diary from them.
 */
export function DiaryDayNotesView({ writer, date }: DiaryDayNotesViewProps) {
  const draftKey = routeScopeKey(`/create-diary/${date}`)
  const today = useToday()
  const { conversation, failure } = useJottings({
    draftKey,
    ...(date !== today && { date }),
    // Adds photos that finish uploading after the user has left this view. The effect below no longer runs then.
    onNoteSaved: (jotting) => writer.followNotes([jotting]),
  })
  const loaded = useStore(writer.state, ({ notes }) => notes)
  const isOrganising = useStore(writer.state, (state) => state.isOrganising)
  const recent = conversation.messages as readonly Jotting[]
  const messages = useMemo(
    () =>
      mergeJottings(
        loaded,
        recent.filter((jotting) => dayOf(jotting) === date),
      ),
    [loaded, recent, date],
  )
  useEffect(() => writer.followNotes(messages), [writer, messages])

  const deleteMessage = async (id: string) => {
    await conversation.deleteMessage?.(id)
    writer.forgetNote(id)
  }
  const editMessage = async (id: string, content: string) => {
    await conversation.editMessage?.(id, content)
    writer.changeNote(id, { content })
  }
  return (
    <div className="jottings flex min-h-0 flex-1 flex-col">
      <ChatView
        conversation={{ ...conversation, messages, hasMore: false, deleteMessage, editMessage }}
        draftKey={draftKey}
        placeholder="随手一记，成长有迹"
        showHeader={false}
        enableSaveAsNote={false}
        emptyMessage="这一天还没有随记"
        emptySlot={failure || undefined}
        inputTopSlot={
          <div className="flex gap-2 pb-2">
            {messages.length > 0 && (
              <Button className="min-w-0 grow" busy={isOrganising} onClick={() => void writer.organise()}>
                {!isOrganising && <Sparkles size={18} aria-hidden />}
                {isOrganising ? '整理中' : '整理成日记'}
              </Button>
            )}
            <Button variant="secondary" className="ml-auto" onClick={() => writer.setView('diary')}>
              <NotebookPen size={18} aria-hidden />
              日记
            </Button>
          </div>
        }
      />
    </div>
  )
}
