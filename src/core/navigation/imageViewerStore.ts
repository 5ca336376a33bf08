import { create } from 'zustand'

/** What the viewer shows about one picture. */
export interface ImageViewerMetadata {
  /** The server's id of the picture, or of the vault file in vault mode. */
  fileId?: string
  shotAt?: string
  locationName?: string
  aiDescription?: string
  latitude?: number
  longitude?: number
  filename?: string
  mimeType?: string
  size?: number
  createdAt?: string
  width?: number
  height?: number
  cameraMake?: string
  cameraModel?: string
  storagePath?: string
  sourcePath?: string
  sourceUrl?: string
  thumbnailSrc?: string
  encVersion?: number
  originalLoader?: () => Promise<string>
  livePhotoVideoUrl?: string
  livePhotoVideoLoader?: () => Promise<string>
}

/** The inherited fields describe a single picture. Several pictures are described in `metadataList`. */
export interface ImageViewerState extends ImageViewerMetadata {
  url: string
  urls?: string[]
  index: number
  metadataList?: ImageViewerMetadata[]
  aiDescriptions?: string[]
  /** Whether the pictures are from the private space. */
  vaultMode: boolean
}

export interface ImageViewerOptions {
  vaultMode?: boolean
  hasMore?: boolean
  onLoadMore?: () => void | Promise<void>
  onDeleted?: () => void
}

interface ImageViewer {
  isOpen: boolean
  state?: ImageViewerState
  hasMore: boolean
  onLoadMore?: ImageViewerOptions['onLoadMore']
  onDeleted?: ImageViewerOptions['onDeleted']
}

interface ImageViewerStore extends ImageViewer {
  open: (state: Omit<ImageViewerState, 'vaultMode'>, options?: ImageViewerOptions) => void
  close: () => void
  setState: (partial: Partial<ImageViewerState>) => void
}

const CLOSED: ImageViewer = {
  isOpen: false,
  state: undefined,
  hasMore: false,
  onLoadMore: undefined,
  onDeleted: undefined,
}

let closeHook: (() => void) | undefined

/** The state of the full-screen picture viewer, of which there is only one. */
export const useImageViewerStore = create<ImageViewerStore>()((set) => ({
  ...CLOSED,
  open: (state, { vaultMode = false, hasMore = false, onLoadMore, onDeleted } = {}) =>
    set({ isOpen: true, state: { ...state, vaultMode }, hasMore, onLoadMore, onDeleted }),
  close: () => {
    const hook = closeHook
    closeHook = undefined
    hook?.()
    set(CLOSED)
  },
  setState: (partial) => set(({ state }) => ({ state: state && { ...state, ...partial } })),
}))

export const isImageViewerOpen = (): boolean => useImageViewerStore.getState().isOpen

/** Sets a function that runs once, when the viewer is closed. Use it to revoke the URLs of the pictures. */
export function setImageViewerCloseHook(hook: () => void): void {
  closeHook = hook
}
