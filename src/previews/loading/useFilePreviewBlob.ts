import { useEffect, useEffectEvent, useState } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import {
  isMediaKind,
  TEXT_PREVIEW_MAX_BYTES,
  TEXT_PROBE_MAX_BYTES,
  ZIP_PREVIEW_MAX_BYTES,
  type FileKind,
} from '@/media/files/fileKinds'
import { AiApi } from '@/services/AiApi'
import { fetchIntoPreviewCache, readPreviewCache } from './previewCache'
import { previewLoadErrorText } from './previewLoadErrorText'

export interface PreviewSource {
  fileId: string
  fileUrl?: string
  fileSize?: number
  vaultMode?: boolean
  /** Loads the file from elsewhere, such as a project on the cloud PC. */
  loadBlob?: () => Promise<Blob>
}

interface PreviewOptions extends PreviewSource {
  open?: boolean
  kind: FileKind
  zipMaxBytes?: number
}

export interface PreviewContent {
  blob?: Blob
  /** The id by which the server can read the file. Undefined for private files and for those from `loadBlob`. */
  serverFileId?: string
  /** The URL from which pictures, videos and sounds are streamed. */
  url?: string
  fetchState: 'idle' | 'loading' | 'ready' | 'error'
  /** The file is too large to be shown. */
  isOversize: boolean
  loadErrorText?: string
  retry: () => void
}

export async function loadPreviewContent(fileId: string): Promise<Blob> {
  const known = await readPreviewCache(fileId)
  return known ?? fetchIntoPreviewCache(fileId, () => AiApi.getFileContent(fileId))
}

async function fetchVaultFile(url: string): Promise<Blob> {
  const answer = await fetch(url)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  return answer.blob()
}

const isText = (kind: FileKind): boolean => kind === 'text' || kind === 'markdown' || kind === 'code'

/** Whether the file doesn't need to be fetched, because there is no preview for it. */
const hasNoPreview = (kind: FileKind, size = 0): boolean =>
  kind === 'apk' || (kind === 'unsupported' && size > TEXT_PROBE_MAX_BYTES)

/** Loads what a preview shows: the file's bytes, or the URL from which its player streams. */
export function useFilePreviewBlob(options: PreviewOptions): PreviewContent {
  const { open = true, fileId, fileUrl, fileSize, vaultMode = false, kind, loadBlob } = options
  const { zipMaxBytes = ZIP_PREVIEW_MAX_BYTES } = options
  const [loaded, setLoaded] = useState<{ fileId: string; blob?: Blob; error?: string }>()
  const [attempt, setAttempt] = useState(1)
  const url = !loadBlob && !vaultMode && isMediaKind(kind) ? fileUrl || undefined : undefined
  const own = loaded?.fileId === fileId ? loaded : undefined
  const maxBytes = kind === 'zip' ? zipMaxBytes : isText(kind) ? TEXT_PREVIEW_MAX_BYTES : Infinity
  const isTooLarge = (size = 0) => size > maxBytes
  const isOversize = isTooLarge(fileSize ?? own?.blob?.size)
  // Checks `fileSize`, and not the size of the loaded file. Otherwise a file that turns out to be too large would be
  // dropped and fetched again without end.
  const isWanted = open && !url && !isTooLarge(fileSize) && !hasNoPreview(kind, fileSize)

  const load = useEffectEvent((): Promise<Blob> => {
    if (loadBlob) return loadBlob()
    if (vaultMode && fileUrl) return fetchVaultFile(fileUrl)
    // Private files are not cached on the device.
    return vaultMode ? AiApi.getFileContent(fileId) : loadPreviewContent(fileId)
  })
  useEffect(() => {
    if (!isWanted) return undefined
    let isCurrent = true
    load().then(
      (blob) => isCurrent && setLoaded({ fileId, blob }),
      (failure: unknown) => {
        if (!isCurrent) return
        appLogger.error('[FileMessage] fetch file content failed', { fileId, error: failureText(failure) })
        setLoaded({ fileId, error: previewLoadErrorText(failure) })
      },
    )
    return () => {
      isCurrent = false
      setLoaded(undefined)
    }
  }, [isWanted, fileId, attempt])

  const hasFailed = own?.error !== undefined
  useEffect(() => (hasFailed ? whenServerReturns(() => setAttempt((last) => last + 1)) : undefined), [hasFailed])

  const retry = () => setAttempt(attempt + 1)
  const serverFileId = vaultMode || loadBlob ? undefined : fileId
  const result = { blob: own?.blob, serverFileId, url, isOversize, loadErrorText: own?.error, retry }
  if (url || own?.blob) return { ...result, fetchState: 'ready' }
  if (!isWanted) return { ...result, fetchState: 'idle' }
  return { ...result, fetchState: own?.error ? 'error' : 'loading' }
}
