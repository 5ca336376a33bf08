import type { DirectoryTree } from './DirectoryTree'

const MAX_DROPPED_FOLDER_DEPTH = 12

export interface DroppedItems {
  directories: DirectoryTree[]
  /** Files that were dropped next to the folders. */
  files: File[]
  /** True if a folder was dropped that this browser can't read. */
  unsupportedFolder: boolean
}

/** Browsers that can't read a folder hand it over as a file without type, content or extension. */
const isDirectoryPlaceholder = ({ name, type, size }: File): boolean => !type && size === 0 && !name.includes('.')

export const hasDraggedFiles = ({ types }: Pick<DataTransfer, 'types'>): boolean => types.includes('Files')

/** Whether the event contains files. If so, stops the browser from leaving the app to open them. */
export function takesFiles(event: { dataTransfer: DataTransfer; preventDefault: () => void }): boolean {
  const hasFiles = hasDraggedFiles(event.dataTransfer)
  if (hasFiles) event.preventDefault()
  return hasFiles
}

export const hasFolder = ({ items }: DataTransfer): boolean =>
  [...(items ?? [])].some((item) => {
    if (item.kind !== 'file') return false
    const file = item.getAsFile()
    return entryOf(item)?.isDirectory || (file !== null && isDirectoryPlaceholder(file))
  })

/**
 * Returns the dropped files without the folders. In some browsers, `files` contains folders that look like normal files.
 * Only `items` shows that they are folders.
 */
export function filesBesideFolders({ items, files }: DataTransfer): File[] {
  const entries = [...(items ?? [])].filter(({ kind }) => kind === 'file').map(entryOf)
  return [...files].filter((file, at) => !entries[at]?.isDirectory && !isDirectoryPlaceholder(file))
}

/** Must be called during the event: afterwards the browser clears the dropped or pasted data. */
export async function readDroppedItems(data: DataTransfer): Promise<DroppedItems> {
  const items = [...(data.items ?? [])].filter(({ kind }) => kind === 'file')
  const parts = items.map((item) => ({ entry: entryOf(item), file: item.getAsFile() }))
  const found: DroppedItems = { directories: [], files: [], unsupportedFolder: false }
  const add = (file: File | null) => {
    if (!file) return
    if (isDirectoryPlaceholder(file)) found.unsupportedFolder = true
    else found.files.push(file)
  }
  const folders = await Promise.all(
    parts.map(({ entry }) =>
      entry?.isDirectory ? readFolder(entry as FileSystemDirectoryEntry, 1) : Promise.resolve(undefined),
    ),
  )
  parts.forEach(({ file }, at) => {
    const folder = folders[at]
    if (folder) found.directories.push(folder)
    else add(file)
  })
  if (!items.length) [...(data.files ?? [])].forEach(add)
  return found
}

function entryOf(item: DataTransferItem): FileSystemEntry | null {
  try {
    return item.webkitGetAsEntry?.() ?? null
  } catch {
    return null
  }
}

/** Lists in `unread` what can't be read: otherwise an incomplete folder would look complete. */
async function readFolder(entry: FileSystemDirectoryEntry, level: number): Promise<DirectoryTree> {
  const folder: DirectoryTree = { name: entry.name || '文件夹', files: [], children: [] }
  const unread: string[] = []
  for (const child of await listEntries(entry, () => unread.push(folder.name))) {
    if (child.isDirectory && level >= MAX_DROPPED_FOLDER_DEPTH) unread.push(child.name)
    else if (child.isDirectory) folder.children.push(await readFolder(child as FileSystemDirectoryEntry, level + 1))
    else {
      const file = await openEntry(child as FileSystemFileEntry)
      if (file) folder.files.push(file)
      else unread.push(child.name)
    }
  }
  return unread.length ? { ...folder, unread } : folder
}

/** `readEntries` returns the entries in batches, and an empty batch at the end. */
async function listEntries(folder: FileSystemDirectoryEntry, onFailure: () => void): Promise<FileSystemEntry[]> {
  const reader = folder.createReader()
  const entries: FileSystemEntry[] = []
  for (;;) {
    const some = await new Promise<FileSystemEntry[]>((resolve) => {
      reader.readEntries(resolve, () => {
        onFailure()
        resolve([])
      })
    })
    if (!some.length) return entries
    entries.push(...some)
  }
}

const openEntry = (entry: FileSystemFileEntry): Promise<File | null> =>
  new Promise((resolve) => {
    entry.file(resolve, () => resolve(null))
  })
