import { ArrowLeft, Check, Save } from 'lucide-react'
import { useStore } from 'zustand'
import { useToday } from '@/core/activity/useToday'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { diaryTitle } from '../cards/diaryDay'
import { changedFields } from './diaryForm'
import type { DiaryWriter } from './DiaryWriter'

/** The column in which the header, the details and the text are aligned. */
export const WRITING_COLUMN_CLASS = 'mx-auto w-full max-w-[calc(38rem+2*var(--gutter))] px-gutter'

interface DiaryWritingHeaderProps {
  writer: DiaryWriter
  onBack: () => void
  onSaveAgain: () => void
}

/** The day of the diary, the button that ends writing, and whether everything is saved. */
export function DiaryWritingHeader({ writer, onBack, onSaveAgain }: DiaryWritingHeaderProps) {
  const today = useToday()
  // The day of an existing diary is only known when it is loaded.
  const title = useStore(writer.state, ({ form, phase, diaryId }) =>
    phase !== 'ready' && diaryId ? '日记' : diaryTitle(form, today, 'near'),
  )
  // While the jottings are shown, the user isn't editing the diary, so the button only says "back" (返回).
  const hasChanges = useStore(
    writer.state,
    ({ form, saved, view }) => view === 'diary' && changedFields(form, saved).length > 0,
  )
  const label = hasChanges ? '完成' : '返回'
  const isMobile = useIsMobile()
  return (
    <HeaderBar sticky hasOfflineStrip={isMobile}>
      <div className={`${WRITING_COLUMN_CLASS} relative flex h-header items-center`}>
        {isMobile ? (
          <button
            type="button"
            aria-label={label}
            onClick={onBack}
            className={`${TOUCH_AREA} ui-control grid size-9 shrink-0 place-items-center rounded-full bg-fill hover:bg-fill-hover`}
          >
            {hasChanges ? <Check size={20} aria-hidden /> : <ArrowLeft size={20} aria-hidden />}
          </button>
        ) : (
          <Button variant="secondary" size="sm" onClick={onBack}>
            {label}
          </Button>
        )}
        <h1 className="pointer-events-none absolute inset-x-18 truncate text-center text-lg font-semibold tabular-nums">
          {title}
        </h1>
        <span className="grow" />
        <SaveStatus writer={writer} onSaveAgain={onSaveAgain} />
      </div>
    </HeaderBar>
  )
}

function SaveStatus({ writer, onSaveAgain }: Omit<DiaryWritingHeaderProps, 'onBack'>) {
  const { saveStatus, hasSyncError, view, hasNotes, form } = useStore(writer.state)
  if (view === 'notes') return null
  const isSaving = saveStatus === 'saving'
  if (hasSyncError)
    return (
      <Button variant="secondary" size="sm" busy={isSaving} onClick={onSaveAgain}>
        {!isSaving && <Save size={16} aria-hidden />}
        {isSaving ? '同步中' : '重试保存'}
      </Button>
    )
  // If the day has jottings, an empty page offers to begin with them.
  if (hasNotes && !form.content.trim())
    return (
      <Button variant="secondary" size="sm" onClick={() => writer.setView('notes')}>
        随记
      </Button>
    )
  return (
    <span role="status" className="text-xs text-muted-foreground">
      {isSaving ? '保存中...' : saveStatus === 'saved' ? '已保存' : ''}
    </span>
  )
}
