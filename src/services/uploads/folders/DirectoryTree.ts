/** A file from the phone's folder picker. Its content is read only when it is uploaded. */
export interface NativePickedFile {
  kind: 'native'
  name: string
  size: number
  type: string
  /** The path, beginning with the name of the picked folder. */
  relativePath: string
  uri: string
}

export type UploadSource = File | NativePickedFile

export interface DirectoryTree {
  name: string
  files: UploadSource[]
  children: DirectoryTree[]
  /** Names of the files and subfolders that could not be read. */
  unread?: string[]
  /** Identifies the copies of the files that the phone keeps until they are uploaded. */
  nativeSessionId?: string
}

export const isNativePickedFile = (source: UploadSource): source is NativePickedFile =>
  (source as NativePickedFile).kind === 'native'

const pathOf = (source: UploadSource): string[] =>
  (isNativePickedFile(source) ? source.relativePath : source.webkitRelativePath)
    .split(/[\\/]/)
    .map((part) => part.trim())
    .filter(Boolean)

/** Builds the folder tree from a flat list of files and their paths. */
export function buildDirectoryTree(sources: readonly UploadSource[], rootName = ''): DirectoryTree {
  const root: DirectoryTree = { name: rootName.trim(), files: [], children: [] }
  for (const source of sources) {
    const [top, ...between] = pathOf(source).slice(0, -1)
    root.name ||= top ?? ''
    let folder = root
    for (const name of between) {
      let child = folder.children.find((each) => each.name === name)
      if (!child) {
        child = { name, files: [], children: [] }
        folder.children.push(child)
      }
      folder = child
    }
    folder.files.push(source)
  }
  root.name ||= '文件夹'
  return root
}

export interface DirectorySummary {
  fileCount: number
  /** The number of subfolders at all levels, without the top folder. */
  folderCount: number
  totalSize: number
}

export function summarizeDirectoryTree({ files, children }: DirectoryTree): DirectorySummary {
  const below = children.map(summarizeDirectoryTree)
  const sum = (key: keyof DirectorySummary) => below.reduce((total, each) => total + each[key], 0)
  return {
    fileCount: files.length + sum('fileCount'),
    folderCount: children.length + sum('folderCount'),
    totalSize: files.reduce((total, { size }) => total + size, 0) + sum('totalSize'),
  }
}

/** Adds a number to a name that is taken: "照片" becomes "照片 (2)". */
export function uniqueFolderName(name: string, taken: readonly string[]): string {
  const base = name.trim() || '文件夹'
  if (!taken.includes(base)) return base
  for (let number = 2; number < 1000; number += 1)
    if (!taken.includes(`${base} (${number})`)) return `${base} (${number})`
  return `${base} (${Date.now()})`
}
