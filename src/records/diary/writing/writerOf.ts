import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { DiaryWriter } from './DiaryWriter'
import type { DiaryWriterOptions } from './writerState'

interface Known {
  writer: DiaryWriter
  /** It was opened as its day's page. One of several diaries of a day may be edited without being that. */
  isOfDay: boolean
}

/** To those of earlier pages nothing comes any more. */
const MOST_KNOWN = 5

let known: Known[] = []

/**
 * Who writes on a diary. Photos, spoken words and the assistant's diary may still come to a page that was left: opened
 * again, the diary has the same writer, so that they join what is being written.
 */
export function writerOf(options: DiaryWriterOptions): DiaryWriter {
  const before = known.find((each) => goesOnWith(each, options))
  const others = known.filter((each) => each !== before)
  const writer = before?.writer ?? new DiaryWriter(options)
  writer.options = { ...options, movedIds: others.flatMap((each) => movedFrom(each.writer, options.date)) }
  known = [{ writer, isOfDay: !options.editId || !!before?.isOfDay }, ...others].slice(0, MOST_KNOWN)
  return writer
}

const idsOf = ({ state, serverId }: DiaryWriter): string[] =>
  [state.getState().diaryId, serverId].flatMap((id) => id || [])

function goesOnWith({ writer, isOfDay }: Known, { userId, editId, date }: DiaryWriterOptions): boolean {
  const ids = idsOf(writer)
  const isDeleted = useDeletedDiariesStore.getState().deletedIds.some((id) => ids.includes(id))
  if (writer.isOpen || isDeleted || writer.options.userId !== userId) return false
  return editId ? ids.includes(editId) : isOfDay && writer.state.getState().form.date === date
}

/** The server may still list it under the day that it had. */
const movedFrom = (writer: DiaryWriter, date: string): string[] =>
  writer.state.getState().form.date === date ? [] : idsOf(writer)
