import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNativeApp } from '@/core/platform/platform'
import { base64ToBytes, blobToBase64 } from '@/core/text/base64'

/** The app's folder in the device's file system. All paths are relative to it, such as "images/a.jpg". */
export interface DeviceFiles {
  basePath(): Promise<string>
  write(path: string, bytes: Blob): Promise<void>
  read(path: string): Promise<Uint8Array<ArrayBuffer>>
  /** A URL that the page can load. */
  urlOf(path: string): Promise<string>
  remove(path: string): Promise<void>
  list(folder: string): Promise<string[]>
}

/** The API that the desktop shell adds to `window`. It only gives access to the folder at `path`. */
export interface DesktopFolder {
  /** The absolute path of the folder "files" in the user's application data. */
  path: string
  /** Creates missing folders. */
  write(path: string, bytes: Uint8Array): void
  read(path: string): Uint8Array<ArrayBuffer>
  /** Does nothing if the file is missing. */
  remove(path: string): void
  list(folder: string): string[]
}

interface DesktopWindow {
  process?: { type?: string }
  desktopFiles?: DesktopFolder
}

/** Null in a browser, which keeps everything in the database. */
export function getDeviceFiles(): DeviceFiles | null {
  if (isNativeApp()) return phoneFiles
  const { process: shell, desktopFiles } = globalThis as DesktopWindow
  return shell?.type === 'renderer' && desktopFiles ? filesOfDesktop(desktopFiles) : null
}

const directory = Directory.Data

const phoneFiles: DeviceFiles = {
  basePath: async () => (await Filesystem.getUri({ path: '', directory })).uri,
  write: async (path, bytes) => {
    await Filesystem.writeFile({ path, directory, data: await blobToBase64(bytes), recursive: true })
  },
  read: async (path) => base64ToBytes((await Filesystem.readFile({ path, directory })).data as string),
  urlOf: async (path) => Capacitor.convertFileSrc((await Filesystem.getUri({ path, directory })).uri),
  remove: (path) => Filesystem.deleteFile({ path, directory }),
  list: async (path) => (await Filesystem.readdir({ path, directory })).files.map(({ name }) => name),
}

const filesOfDesktop = (folder: DesktopFolder): DeviceFiles => ({
  basePath: async () => folder.path,
  write: async (path, bytes) => folder.write(path, new Uint8Array(await bytes.arrayBuffer())),
  read: async (path) => folder.read(path),
  urlOf: async (path) => `file://${folder.path}/${path}`,
  remove: async (path) => folder.remove(path),
  list: async (path) => folder.list(path),
})
