import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { apiClient } from '@/core/http/apiClient'
import { doAgain } from '@/core/http/doOnce'
import { kept } from '@/core/http/writes'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { describePicture } from './viewerSlides'

/**
 * Asks the server what is in a picture and where it was taken, as soon as it is looked at. True while it is described.
 */
export function useMissingDetails(metadata: ImageViewerMetadata, vaultMode: boolean): boolean {
  const { fileId } = metadata
  const asked = useRef(new Set<string>())
  const [describing, setDescribing] = useState<readonly string[]>([])

  /** Once for each picture; one that failed is asked for again when it is next looked at. */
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
    // Only the user sees a private photo and learns where it was taken.
    if (vaultMode) return
    const { aiDescription, locationName, latitude, longitude } = metadata
    if (!aiDescription)
      void ask(`description ${id}`, '自动获取 AI 描述失败', async () => {
        setDescribing((ids) => [...ids, id])
        try {
          const text = await doAgain(() => apiClient.postText('/ai/image/analyze', { imageFileId: id }))
          if (text) describePicture(id, (known) => ({ aiDescription: known.aiDescription || text }))
        } finally {
          setDescribing((ids) => ids.filter((each) => each !== id))
        }
      })
    // An empty name was chosen by the user.
    if (latitude && longitude && (locationName ?? undefined) === undefined)
      void ask(`place ${id}`, '按需解析地址失败', async () => {
        const place = { fileId: id, latitude, longitude }
        const answer = await kept.post<{ locationName?: string }>('/upload/ai-location', place)
        describePicture(id, (known) => ({ locationName: known.locationName ?? answer.locationName }))
      })
  })
  useEffect(() => {
    if (fileId) askForMissing(fileId)
  }, [fileId])

  return fileId !== undefined && describing.includes(fileId)
}
