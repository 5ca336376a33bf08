import type { VideoChapter } from './videoChapters'
import type { VideoFile } from './VideoDetailsSheet'

type Unknown<Fields> = { [Name in keyof Fields]?: Fields[Name] | null }

/** A video as the server stores it, with null for unknown values. */
export type StoredVideo = Unknown<
  Omit<VideoFile, 'fileId' | 'storagePath'> & {
    id: string
    key: string
    aiDescription: string
    aiSegments: unknown
  }
>

/** Turns a stored video into props of the full-screen player. */
export const toPlayerProps = ({ id, key, aiDescription, aiSegments, ...file }: StoredVideo) => ({
  fileId: id ?? undefined,
  storagePath: key ?? undefined,
  initialDescription: aiDescription ?? undefined,
  initialSegments: Array.isArray(aiSegments) ? (aiSegments as VideoChapter[]) : undefined,
  filename: file.filename ?? undefined,
  createdAt: file.createdAt ?? undefined,
  size: file.size ?? undefined,
  mimeType: file.mimeType ?? undefined,
  duration: file.duration ?? undefined,
  width: file.width ?? undefined,
  height: file.height ?? undefined,
})
