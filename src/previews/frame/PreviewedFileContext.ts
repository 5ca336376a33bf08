import { createContext } from 'react'

export interface PreviewedFile {
  fileId: string
  filename: string
  vaultMode?: boolean
  /** Replaces the usual download, which uses the file's id. */
  onDownload?: () => void
}

/** The file that is being previewed. If its preview fails, the download button needs it. */
export const PreviewedFileContext = createContext<PreviewedFile | undefined>(undefined)
