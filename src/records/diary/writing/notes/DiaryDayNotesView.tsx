import { NotebookPen, Sparkles } from 'lucide-react'
import { useMemo } from 'react'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { ChatMessageList } from '@/chat/screen/messages/ChatMessageList'
import { Button } from '@/ui/form/Button'
import { VelmorineNote } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageContainer } from '@/ui/page/PageContainer'
import { noteToMessage, type DayNote } from './dayNotes'
import '@/chat/screen/chat.css'

interface DiaryDayNotesViewProps {
  notes: readonly DayNote[]
  isOrganising: boolean
  onOrganise: () => void
  onShowDiary: () => void
}

/** The jottings of the day, from which the assistant can write its diary. */
export function DiaryDayNotesView({ notes, isOrganising, onOrganise, onShowDiary }: DiaryDayNotesViewProps) {
  const voices = useVoicePlayback()
  const messages = useMemo(() => notes.map(noteToMessage), [notes])
  return (
    <>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <PageContainer maxWidth="wide" className="py-3">
          {messages.length ? (
            <ChatMessageList {...voices.listProps} messages={messages} disableFeedback />
          ) : (
            <EmptyState icon={VelmorineNote} title="这一天还没有随记" hint="可以直接写日记" />
          )}
        </PageContainer>
      </div>
      <PageContainer maxWidth="wide" className="flex shrink-0 gap-3 pt-2 pb-[max(var(--safe-area-bottom),.75rem)]">
        {messages.length > 0 && (
          <Button size="lg" className="min-w-0 grow" busy={isOrganising} onClick={onOrganise}>
            {!isOrganising && <Sparkles size={18} aria-hidden />}
            {isOrganising ? '整理中' : '整理成日记'}
          </Button>
        )}
        <Button variant="secondary" size="lg" className="ml-auto" onClick={onShowDiary}>
          <NotebookPen size={18} aria-hidden />
          日记
        </Button>
      </PageContainer>
    </>
  )
}
