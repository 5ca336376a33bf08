import { Check } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import type { RemoteJobProposal } from '@/services/ProposalsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { MessageCardShell } from '../../../MessageCardShell'
import { deliveryLinks } from './deliveryLinks'
import { describeOutcome } from './describeOutcome'
import { downloadDeliveryFile } from './downloadDeliveryFile'
import type { DeliveryDownload } from './parseDeliveryDownload'

interface ProposalOutcomeCardProps {
  /** Undefined while it is being loaded. */
  proposal?: RemoteJobProposal
  isExpired: boolean
  feedback: string
  isAwaitingMedia: boolean
  isStalled: boolean
}

/** The result of a proposal, with links to the pages and files that it has produced. */
export function ProposalOutcomeCard({ proposal, feedback, ...outcome }: ProposalOutcomeCardProps) {
  const { download, downloading, downloadError } = useDeliveryDownload(outcome.isExpired)
  const failed = proposal?.results?.find(({ ok }) => !ok)
  const error = downloadError || feedback || (failed && (failed.error || '操作执行失败'))
  const links = proposal ? deliveryLinks(proposal) : []
  const isDone = proposal?.status === 'confirmed' && !outcome.isAwaitingMedia
  return (
    <MessageCardShell inChat className="flex flex-col gap-2.5">
      <p role="status" className={cn('flex items-center gap-2', error && 'text-destructive')}>
        {isDone && !error && <Check size={16} className="shrink-0 text-muted-foreground" aria-hidden />}
        {error || describeOutcome({ proposal, ...outcome })}
      </p>
      {links.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {links.map(({ href, label, download: target }) => (
            <Button
              key={href}
              variant="outline"
              size="sm"
              disabled={target && downloading !== undefined}
              onClick={() => (target ? void download(target) : appRouter.push(href))}
            >
              {target && target.route === downloading ? '下载中…' : label}
            </Button>
          ))}
        </div>
      )}
    </MessageCardShell>
  )
}

/** Downloads one file at a time. The download is aborted when the card is unmounted. */
function useDeliveryDownload(isExpired: boolean) {
  const [downloading, setDownloading] = useState<string>()
  const [downloadError, setDownloadError] = useState('')
  const running = useRef<AbortController>(undefined)
  useEffect(() => () => running.current?.abort(), [])

  const download = async (target: DeliveryDownload) => {
    if (running.current) return
    if (isExpired) return setDownloadError('下载授权已过期，请重新发起')
    const controller = new AbortController()
    running.current = controller
    setDownloadError('')
    setDownloading(target.route)
    try {
      await downloadDeliveryFile(target, controller.signal)
    } catch (failure) {
      if (!isAbortLikeError(failure)) setDownloadError(messageOf(failure, '下载失败，请重试'))
    }
    running.current = undefined
    setDownloading(undefined)
  }
  return { download, downloading, downloadError }
}
