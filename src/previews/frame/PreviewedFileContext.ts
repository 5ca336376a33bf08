import { createContext } from 'react'

export interface PreviewedFile {
  fileId: string
  filename: string
  vaultMode?: boolean
  /** In place of a download by the file's id. */
  onDownload?: () => void
}

/** The file whose preview is drawn below, for the button that downloads it when it fails. */
export const PreviewedFileContext = createContext<PreviewedFile | undefined>(undefined)
