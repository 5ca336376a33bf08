import type { MediaUploadTask } from '@/localdata/db'
import type { MediaContext } from '@/services/uploads/MediaUploadQueue'
import type { Jotting } from '../list/jotting'

export interface KeptFiles {
  type: MediaUploadTask['type']
  files: readonly File[]
  context: MediaContext
}

export interface UploadedParcel {
  /** What `POST /notes` is told of the files. */
  note: object
  /** What the list shows of them from now on. */
  shown: Partial<Jotting>
  /** The server's files for each of `kept`, when all have gone up. */
  fileIds?: readonly (readonly string[])[]
  /** Attachments that the server refused. */
  failedIds?: readonly string[]
}

/** Files that become one jotting. */
export interface Parcel {
  /** As it stands in the list on its way. */
  jotting: Jotting
  /** What waits on this device until the server has it; without a link each becomes a jotting of its own. */
  kept: readonly KeptFiles[]
  upload: (change: (patch: Partial<Jotting>) => void) => Promise<UploadedParcel>
  /** What to tell when the files, or the jotting made of them once they have gone up, are refused. */
  refusal: (failure: unknown, hasGoneUp: boolean) => string
  /** When the queue goes on with it instead of the composer: by default when only the link was lost. */
  isQueued?: (failure: unknown) => boolean
}
