import { mergeAttachmentEntries, releasePreviews } from '@/chat/engine/attachments/pendingAttachments'
import type { ComposedMessage, Undelivered } from '@/chat/engine/Conversation'
import { restoreFailedText } from '@/chat/engine/drafts/chatDrafts'
import { networkService } from '@/core/link/networkService'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import type { JottingPlace } from '../list/jotting'
import { deliverParcels } from './deliverParcels'
import { toParcels } from './fileParcels'
import type { JottingHost } from './JottingHost'

interface SendOptions extends JottingPlace {
  uploads: MediaUploads
}

/** Sends the attachments and the text of the composer. Whatever is refused goes back to the composer. */
export async function sendAttachments(
  host: JottingHost,
  { text: written, images = [], files = [], onShown }: ComposedMessage,
  { uploads, ...place }: SendOptions,
): Promise<Undelivered> {
  const text = written.trimEnd()
  const isOnline = networkService.getStatus()
  const parcels = toParcels(mergeAttachmentEntries(images, files), { uploads, isOnline, text })
  const delivering = deliverParcels(
    host,
    parcels.map(({ parcel }) => parcel),
    place,
  )
  onShown?.()
  const deliveries = await delivering
  const attachmentIds = parcels.flatMap(({ entries }, at) => {
    const { state, failedIds = [] } = deliveries[at]!
    const items = entries.map((entry) => (entry.kind === 'image' ? entry.image : entry.file))
    releasePreviews(items)
    return state === 'refused' ? items.map(({ id }) => id) : failedIds
  })
  // Shows no error message, because `deliverParcels` has already shown one.
  if (text && deliveries[0]?.state === 'refused') await restoreFailedText(host.draftKey, text)
  return { attachmentIds }
}
