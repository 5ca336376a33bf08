import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { DiaryWriter } from './DiaryWriter'
import type { DiaryWriterOptions } from './writerState'

interface Known {
  writer: DiaryWriter
  /** Whether the diary was opened by its day. If a day has several diaries, the others are opened by their id. */
  isOfDay: boolean
}

/** Only the latest writers are kept. Photos and texts of older pages should have arrived by then. */
const MAX_WRITERS = 5

let known: Known[] = []

/**
 * Returns the writer of a diary. Photos, spoken text and the assistant's diary may still arrive after a page was left.
 * If the diary is opened again, it gets the same writer, so that they are added to what is being written there.
 */
export function writerOf(options: DiaryWriterOptions): DiaryWriter {
  const before = known.find((each) => canContinue(each, options))
  const others = known.filter((each) => each !== before)
  const writer = before?.writer ?? new DiaryWriter(options)
  writer.options = { ...options, movedIds: others.flatMap((each) => movedFrom(each.writer, options.date)) }
  known = [{ writer, isOfDay: !options.editId || !!before?.isOfDay }, ...others].slice(0, MAX_WRITERS)
  return writer
}

const idsOf = ({ state, serverId }: DiaryWriter): string[] =>
  [state.getState().diaryId, serverId].flatMap((id) => id || [])

function canContinue({ writer, isOfDay }: Known, { userId, editId, date }: DiaryWriterOptions): boolean {
  const ids = idsOf(writer)
  const isDeleted = useDeletedDiariesStore.getState().deletedIds.some((id) => ids.includes(id))
  if (writer.isOpen || isDeleted || writer.options.userId !== userId) return false
  return editId ? ids.includes(editId) : isOfDay && writer.state.getState().form.date === date
}

/** The ids of a diary that was moved to another day. The server may still list it under its old day. */
const movedFrom = (writer: DiaryWriter, date: string): string[] =>
  writer.state.getState().form.date === date ? [] : idsOf(writer)
