import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { DiaryWriter } from './DiaryWriter'
import type { DiaryWriterOptions } from './writerState'

/** To those of earlier pages nothing comes any more. */
const MOST_KNOWN = 5

let known: DiaryWriter[] = []

/**
 * Who writes on a diary. Photos, spoken words and the assistant's diary may still come to a page that was left: opened
 * again, the diary has the same writer, so that they join what is being written.
 */
export function writerOf(options: DiaryWriterOptions): DiaryWriter {
  const writer = known.find((each) => goesOnWith(each, options)) ?? new DiaryWriter(options)
  writer.options = options
  known = [writer, ...known.filter((each) => each !== writer)].slice(0, MOST_KNOWN)
  return writer
}

function goesOnWith(writer: DiaryWriter, { userId, editId, date }: DiaryWriterOptions): boolean {
  const { diaryId, saved } = writer.state.getState()
  const ids = [diaryId, writer.serverId]
  const isDeleted = useDeletedDiariesStore.getState().deletedIds.some((id) => ids.includes(id))
  if (writer.isOpen || isDeleted || writer.options.userId !== userId) return false
  return editId ? ids.includes(editId) : saved.date === date
}
