import type { MediaUploadTask } from '@/localdata/db'
import type { MediaContext } from '@/services/uploads/MediaUploadQueue'
import type { VideoUploadOptions } from '@/services/uploads/mediaUploads'
import type { Jotting } from '../list/jotting'

export interface KeptFiles {
  type: MediaUploadTask['type']
  files: readonly File[]
  context: MediaContext
}

export interface UploadedParcel {
  /** The fields that describe the files in `POST /notes`. */
  note: object
  /** The fields that the jotting in the list gets after the upload, such as `imageUrls`. */
  shown: Partial<Jotting>
  /** The server's file ids, one list for each entry of `Parcel.kept`. Undefined if a file could not be uploaded. */
  fileIds?: readonly (readonly string[])[]
  /** Ids of the attachments that could not be uploaded. */
  failedIds?: readonly string[]
}

/** Files that become one jotting. */
export interface Parcel {
  /** The jotting as the list shows it while it is being sent. */
  jotting: Jotting
  /**
   * The files to store on this device until the server has them. If the upload queue sends them, each entry becomes a
   * jotting of its own.
   */
  kept: readonly KeptFiles[]
  /** Calls `onCompressed` with each video before uploading it. */
  upload: (
    change: (patch: Partial<Jotting>) => void,
    onCompressed: NonNullable<VideoUploadOptions['onCompressed']>,
  ) => Promise<UploadedParcel>
  /** The error message. `isUploaded` is true if the files were uploaded and only their jotting was refused. */
  refusal: (failure: unknown, isUploaded: boolean) => string
  /**
   * Whether the upload queue retries after this failure. Otherwise the composer gets the files back. By default only
   * connection failures are retried.
   */
  isQueued?: (failure: unknown) => boolean
}
