import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'wouter'
import { useStore } from 'zustand'
import { useAuth } from '@/auth/useAuth'
import { useKeyboardInset } from '@/chat/screen/composer/useKeyboardInset'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { userStore } from '@/core/session/userStore'
import { formatDateKey, toLocalDateKey } from '@/core/text/dateTexts'
import { hasFinePointer } from '@/ui/layout/finePointer'
import { focusedField } from '@/ui/layout/focusedField'
import { isOverlayOpen } from '@/ui/overlays/isOverlayOpen'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { PageLayout } from '@/ui/page/PageLayout'
import { diaryHref } from '../cards/useOpenDiary'
import { DiarySkeleton } from '../reading/DiarySkeleton'
import type { DiaryWriter } from './DiaryWriter'
import { DiaryWritingHeader, WRITING_COLUMN_CLASS } from './DiaryWritingHeader'
import { DiaryMoodPicker } from './facts/DiaryMoodPicker'
import { DiaryPlaceField } from './facts/DiaryPlaceField'
import { DiaryPlaceSheet } from './facts/DiaryPlaceSheet'
import { DiaryTagInput } from './facts/DiaryTagInput'
import { DiaryTimeButton } from './facts/DiaryTimeButton'
import { useDiaryPlacePicker } from './facts/useDiaryPlacePicker'
import { DiaryDayNotesView } from './notes/DiaryDayNotesView'
import { DiaryPhotoStrip } from './photos/DiaryPhotoStrip'
import { DiaryTextArea } from './text/DiaryTextArea'
import { writerOf } from './writerOf'
import type { DiaryWriterState } from './writerState'

const VIEW_KEY = 'createViewMode'

/** The page for writing the diary of a day, or for editing an existing diary. */
export function CreateDiaryPage() {
  const userId = useAuth().user?.id
  const [query] = useSearchParams()
  const editId = query.get('edit') || undefined
  // The day is fixed when the page opens. Otherwise midnight would replace the page while the user is writing.
  const [opened, setOpened] = useState<OpenedDay>(() => ({ day: toLocalDateKey() }))
  const date = formatDateKey(query.get('date') ?? '') || opened.day
  const startsWithNotes = !editId && query.get('view') === 'notes'
  if (!userId) return null
  const place = { userId, editId, date, startsWithNotes }
  return <DiaryWritingPage key={JSON.stringify(place)} {...place} takesFocus={opened.hadFocus} onNewDay={setOpened} />
}

interface OpenedDay {
  day: string
  /**
   * The text had the focus when the day changed. The new page takes the focus over, so that the next letters aren't
   * lost.
   */
  hadFocus?: boolean
}

interface DiaryWritingPageProps {
  userId: string
  editId?: string
  date: string
  startsWithNotes: boolean
  takesFocus?: boolean
  /** Called when a new day begins and nothing has been written on this page. */
  onNewDay: (opened: OpenedDay) => void
}

function DiaryWritingPage(props: DiaryWritingPageProps) {
  const { userId, editId, date, startsWithNotes, takesFocus, onNewDay } = props
  const [writer] = useState(() => {
    const view = startsWithNotes || userStore.read(VIEW_KEY) === 'notes' ? 'notes' : 'diary'
    return writerOf({ userId, date, editId, view, startsWithNotes })
  })
  useEffect(() => writer.open(), [writer])
  const phase = useStore(writer.state, (state) => state.phase)
  const view = useStore(writer.state, (state) => state.view)
  const today = useToday()
  const followDay = useEffectEvent(() => {
    const hadFocus = !!document.activeElement?.closest('.diary-paper')
    if (today !== date && writer.isUntouched) onNewDay({ day: today, hadFocus })
  })
  useEffect(() => followDay(), [today])
  useEffect(() => {
    if (!startsWithNotes) userStore.write(VIEW_KEY, view)
  }, [view, startsWithNotes])

  const isOnView = useIsOnView()
  const goBack = () => navigateBack(appRouter, { fallback: '/diaries' })
  const leave = async () => {
    if (view === 'notes' || phase !== 'ready') return goBack()
    // If the user has left the page while it was saving, `goBack` would leave the next page.
    if ((await writer.leave()) && isOnView.current) goBack()
  }
  // The phone's back button saves like the page's own one. After a failed save it only leaves the page, because the
  // draft is kept.
  useBackInterceptor(() => {
    const { saveStatus } = writer.state.getState()
    if (phase !== 'ready' || view === 'notes' || !writer.hasChanges || saveStatus === 'error') return false
    void leave()
    return true
  })
  const saveAgain = async () => {
    const isNew = !writer.state.getState().diaryId
    if (!(await writer.saveAll()) || !isOnView.current) return
    const { diaryId } = writer.state.getState()
    if (diaryId) appRouter.replace(`${diaryHref(diaryId)}${isNew ? '&from=create' : ''}`)
  }
  return (
    <PageLayout
      fullHeight
      header={<DiaryWritingHeader writer={writer} onBack={() => void leave()} onSaveAgain={() => void saveAgain()} />}
      contentClassName="overflow-hidden"
    >
      {phase === 'loading' && <DiarySkeleton />}
      {phase === 'failed' && <LoadFailed message="没有取到这篇日记，它没有被改动" onRetry={() => void writer.load()} />}
      {phase === 'ready' &&
        (view === 'notes' ? (
          <DiaryDayNotesView writer={writer} date={date} />
        ) : (
          <Writing writer={writer} takesFocus={takesFocus} />
        ))}
    </PageLayout>
  )
}

const useForm = <Field extends keyof DiaryWriterState['form']>(writer: DiaryWriter, field: Field) =>
  useStore(writer.state, (state) => state.form[field])

function Writing({ writer, takesFocus }: { writer: DiaryWriter; takesFocus?: boolean }) {
  const { change, addLateText, addPhotos } = writer
  const content = useForm(writer, 'content')
  const inset = useKeyboardInset()
  // The text only gets the focus on desktops: a phone's keyboard would cover the photos and the mood. An open dialog or
  // another focused field keeps the focus.
  const beginsAtDesk = !content && hasFinePointer() && !isOverlayOpen() && !focusedField()
  return (
    <div
      className="flex min-h-0 flex-1 flex-col transition-[padding] duration-slide ease-out"
      style={{ paddingBottom: inset }}
    >
      <DiaryTextArea
        text={content}
        takesFocus={takesFocus || beginsAtDesk}
        onChange={(text) => change({ content: text })}
        onLateText={addLateText}
        onPhotos={addPhotos}
      >
        <DiaryFacts writer={writer} />
      </DiaryTextArea>
    </div>
  )
}

/**
 * Photos, mood, time, place and tags. They are a component of their own, so that typing the text doesn't render them
 * again.
 */
function DiaryFacts({ writer }: { writer: DiaryWriter }) {
  const { change, addPhotos } = writer
  const uploading = useStore(writer.state, (state) => state.uploading)
  return (
    <div className={`${WRITING_COLUMN_CLASS} shrink-0 pt-2`}>
      <div className="grid gap-3 border-b border-border pb-3">
        <DiaryPhotoStrip
          photos={useForm(writer, 'images')}
          uploading={uploading}
          onChange={(images) => change({ images })}
          onPick={addPhotos}
        />
        <div className="flex flex-wrap items-center gap-2">
          <DiaryMoodPicker mood={useForm(writer, 'mood')} onChange={(mood) => change({ mood })} />
          <DiaryTimeButton date={useForm(writer, 'date')} time={useForm(writer, 'time')} onChange={change} />
          <DiaryPlace writer={writer} />
        </div>
        <DiaryTagInput tags={useForm(writer, 'tags')} onChange={(tags) => change({ tags })} />
      </div>
    </div>
  )
}

/**
 * The place of a diary. Only a new diary gets the device's position: an existing one may have been written somewhere
 * else.
 */
function DiaryPlace({ writer }: { writer: DiaryWriter }) {
  const place = useForm(writer, 'location')
  const isNew = useStore(writer.state, ({ diaryId }) => !diaryId)
  const { mayLocate, takeFoundPlace, typePlace } = writer
  const picker = useDiaryPlacePicker({
    isUnknown: isNew && !place.trim(),
    mayLocate,
    takeFound: takeFoundPlace,
    setPlace: typePlace,
  })
  return (
    <>
      <DiaryPlaceField place={place} onChange={typePlace} isLocating={picker.isLocating} onOpenPicker={picker.open} />
      <DiaryPlaceSheet picker={picker} />
    </>
  )
}
