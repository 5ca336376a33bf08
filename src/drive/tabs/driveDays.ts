import type { DriveFolder, DriveItem } from '@/services/driveApi'
import { dayLabelOf } from '../album/albumDays'
import { folderEntryId } from '../folders/DriveFolderCard'

/** Folders that follow each other, or files that do. */
type Run = { folders: DriveFolder[]; items?: undefined } | { items: DriveItem[]; folders?: undefined }

export interface DriveDay {
  /** A day may come twice, where the list is in another order. */
  key: string
  label: string
  runs: Run[]
}

const timeOf = ({ createdAt }: { createdAt: string }): number => Date.parse(createdAt) || 0

/** Files and folders by the day on which each came, the newest first. Without folders the files keep their order. */
export function groupDriveDays(items: readonly DriveItem[], folders: readonly DriveFolder[], now?: Date): DriveDay[] {
  const waiting = [...folders].sort((one, other) => timeOf(other) - timeOf(one))
  const sorted = folders.length ? [...items].sort((one, other) => timeOf(other) - timeOf(one)) : items
  const days: DriveDay[] = []
  const dayOf = (id: string, createdAt: string): DriveDay => {
    const label = dayLabelOf(createdAt, now) || '未知日期'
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
    if (last?.items) last.items.push(item)
    else runs.push({ items: [item] })
  }
  waiting.forEach(addFolder)
  return days
}

const contentOf = ({ runs }: DriveDay): readonly object[] =>
  runs.flatMap<object>(({ folders, items }) => folders ?? items)

/** Lists are put together anew with each page; a day in which nothing is new needs no drawing. */
export const isSameDay = (one: DriveDay, other: DriveDay): boolean => {
  const [before, now] = [contentOf(one), contentOf(other)]
  return one.label === other.label && before.length === now.length && before.every((each, at) => each === now[at])
}
