import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { DiaryWriter } from './DiaryWriter'
import type { DiaryWriterOptions } from './writerState'

interface Known {
  writer: DiaryWriter
  /**
   * True if the diary was opened by its day, without an id. If the user opens that day again, this diary is continued,
   * even if the day has others.
   */
  isOfDay: boolean
}

/**
 * Only the latest writers are kept. If an older diary is opened again, photos and texts that still arrive for it don't
 * appear on its page.
 */
const MAX_WRITERS = 5

let known: Known[] = []

/**
 * Returns the writer of a diary. If the diary was open before, its writer is used again: photos, spoken text and the
 * text that the assistant writes may still arrive for it, and then appear on the new page.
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

/**
 * Returns the ids of a diary that now belongs to another day than `date`. The server may still list it under `date`, so
 * the page for `date` has to ignore it.
 */
const movedFrom = (writer: DiaryWriter, date: string): string[] =>
  writer.state.getState().form.date === date ? [] : idsOf(writer)
