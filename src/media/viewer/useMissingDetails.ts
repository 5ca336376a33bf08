import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { apiClient } from '@/core/http/apiClient'
import { writeWithRetry } from '@/core/http/writeOnce'
import { queued } from '@/core/http/writes'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { updatePictureMetadata } from './viewerSlides'

/**
 * Requests the description and the place of the current picture if they are missing. Returns true while the server
 * writes the description.
 */
export function useMissingDetails(metadata: ImageViewerMetadata, vaultMode: boolean): boolean {
  const { fileId } = metadata
  const asked = useRef(new Set<string>())
  const [describing, setDescribing] = useState<readonly string[]>([])

  /** Asks once for each picture. After a failure it asks again when the picture is shown the next time. */
  const ask = async (question: string, failed: string, answer: () => Promise<void>) => {
    if (asked.current.has(question)) return
    asked.current.add(question)
    try {
      await answer()
    } catch (failure) {
      asked.current.delete(question)
      appLogger.warn(`[ImageViewer] ${failed}`, { fileId, error: failureText(failure) })
    }
  }

  const askForMissing = useEffectEvent((id: string) => {
    // Private photos and their coordinates are not sent to the server for this.
    if (vaultMode) return
    const { aiDescription, locationName, latitude, longitude } = metadata
    if (!aiDescription)
      void ask(`description ${id}`, '自动获取 AI 描述失败', async () => {
        setDescribing((ids) => [...ids, id])
        try {
          const text = await writeWithRetry(() => apiClient.postText('/ai/image/analyze', { imageFileId: id }))
          if (text) updatePictureMetadata(id, (known) => ({ aiDescription: known.aiDescription || text }))
        } finally {
          setDescribing((ids) => ids.filter((each) => each !== id))
        }
      })
    // An empty string means that the user has removed the place, so it isn't requested again.
    if (latitude && longitude && (locationName ?? undefined) === undefined)
      void ask(`place ${id}`, '按需解析地址失败', async () => {
        const place = { fileId: id, latitude, longitude }
        const answer = await queued.post<{ locationName?: string }>('/upload/ai-location', place)
        updatePictureMetadata(id, (known) => ({ locationName: known.locationName ?? answer.locationName }))
      })
  })
  useEffect(() => {
    if (fileId) askForMissing(fileId)
  }, [fileId])

  return fileId !== undefined && describing.includes(fileId)
}
