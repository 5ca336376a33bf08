import { useEffect, useState } from 'react'
import { getStoredToken } from '@/core/http/httpCore'
import type { RemoteJobProposal } from '@/services/ProposalsApi'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'
import { fetchRevision } from './fetchRevision'

interface PhotoDeletionReviewDialogProps {
  proposal: RemoteJobProposal
  onClose: () => void
  onConfirm: () => void
}

/** Asks for confirmation before a photo is deleted permanently, and shows that photo. */
export function PhotoDeletionReviewDialog({ proposal, onClose, onConfirm }: PhotoDeletionReviewDialogProps) {
  const [token] = useState(getStoredToken)
  const deletion = proposal.operations.find(({ type }) => type === 'delete_app_album_photo')
  const confirm = () => {
    // Another user may have signed in while the dialog was open.
    if (getStoredToken() === token) onConfirm()
  }
  return (
    <AlertDialog open onOpenChange={(open) => !open && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>确认删除</AlertDialogTitle>
          <AlertDialogDescription>请核对下面的操作。删除后无法恢复。</AlertDialogDescription>
        </AlertDialogHeader>
        <ul className="max-h-24 overflow-y-auto text-sm">
          {proposal.operations.map(({ summary, type }, at) => (
            <li key={at}>{summary || type}</li>
          ))}
        </ul>
        {deletion && (
          <div className="flex flex-col gap-2 text-sm text-muted-foreground">
            <PhotoPreview token={token} fileId={deletion.payload?.fileId} revision={deletion.payload?.revision} />
            <p>这张原图及其关联的图片消息可能一并删除。</p>
          </div>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel>取消</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={confirm}>
            确认删除
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}

interface PhotoPreviewProps {
  token: string | null
  fileId: unknown
  revision: unknown
}

function PhotoPreview({ token, fileId, revision }: PhotoPreviewProps) {
  const [url, setUrl] = useState<string>()
  const isKnown = /^[\w-]{1,150}$/.test(String(fileId)) && /^[\da-f]{64}$/.test(String(revision)) && token !== null
  const [hasFailed, setHasFailed] = useState(!isKnown)
  useEffect(() => {
    if (!isKnown) return
    const controller = new AbortController()
    const { signal } = controller
    let shown: string | undefined
    const load = async () => {
      const route = `/upload/${String(fileId)}/content`
      const photo = await (await fetchRevision({ route, revision: String(revision), token, signal })).blob()
      if (signal.aborted || getStoredToken() !== token) return
      shown = URL.createObjectURL(photo)
      setUrl(shown)
    }
    load().catch(() => !signal.aborted && setHasFailed(true))
    return () => {
      controller.abort()
      if (shown) URL.revokeObjectURL(shown)
    }
  }, [isKnown, token, fileId, revision])
  if (hasFailed) return <p role="status">无法预览照片</p>
  if (!url) return <p role="status">正在读取照片预览</p>
  return (
    <img
      src={url}
      alt="待永久删除的照片"
      className="max-h-48 self-center rounded-inner"
      onError={() => setHasFailed(true)}
    />
  )
}
