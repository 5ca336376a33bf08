import type { DriveFolder, DriveItem } from '@/services/driveApi'
import { dayLabelOf } from '../album/albumDays'
import { folderEntryId } from '../folders/DriveFolderCard'
import { timeOf } from './newestFirst'

/** Several folders or several files that follow each other in the list of one day. */
export type Run = { folders: DriveFolder[]; items?: undefined } | { items: DriveItem[]; folders?: undefined }

export interface DriveDay {
  /** Identifies the day in the list. The label can't: a day may appear twice if the list isn't sorted by time. */
  key: string
  label: string
  runs: Run[]
}

/**
 * The maximum number of files in a `Run`. If all files of a day were in one, each loaded page would rerender them all.
 * 60 files fill complete rows of 4, 5 and 6 tiles.
 */
const MAX_FILES = 60

/**
 * Groups files and folders by the day on which they were added, newest first. Without folders the files keep their
 * order.
 */
export function groupDriveDays(
  items: readonly DriveItem[],
  folders: readonly DriveFolder[],
  today: string,
): DriveDay[] {
  const waiting = [...folders].sort((one, other) => timeOf(other) - timeOf(one))
  const sorted = folders.length ? [...items].sort((one, other) => timeOf(other) - timeOf(one)) : items
  const days: DriveDay[] = []
  const dayOf = (id: string, createdAt: string): DriveDay => {
    const label = dayLabelOf(createdAt, today) || '未知日期'
    if (days.at(-1)?.label !== label) days.push({ key: id, label, runs: [] })
    return days.at(-1)!
  }
  const addFolder = (folder: DriveFolder) => {
    const { runs } = dayOf(folderEntryId(folder.id), folder.createdAt)
    const last = runs.at(-1)
    if (last?.folders) last.folders.push(folder)
    else runs.push({ folders: [folder] })
  }
  for (const item of sorted) {
    while (waiting[0] && timeOf(waiting[0]) >= timeOf(item)) addFolder(waiting.shift()!)
    const { runs } = dayOf(item.id, item.createdAt)
    const last = runs.at(-1)
    if (last?.items && last.items.length < MAX_FILES) last.items.push(item)
    else runs.push({ items: [item] })
  }
  waiting.forEach(addFolder)
  return days
}

const contentOf = ({ folders, items }: Run): readonly object[] => folders ?? items

/**
 * Each loaded page creates all `Run` objects again. Comparing their content avoids rerendering those that haven't
 * changed.
 */
export const isSameRun = (one: Run, other: Run): boolean => {
  const [before, now] = [contentOf(one), contentOf(other)]
  return before.length === now.length && before.every((each, at) => each === now[at])
}

export const isSameDay = ({ label, runs }: DriveDay, other: DriveDay): boolean =>
  label === other.label && runs.length === other.runs.length && runs.every((run, at) => isSameRun(run, other.runs[at]!))
