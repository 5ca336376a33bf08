import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { messageOf } from '@/core/text/messageOf'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { useCopied } from '@/ui/form/useCopied'
import { Spinner } from '@/ui/page/Spinner'
import { useIsMounted } from '@/ui/useIsMounted'

export interface PublicShareLink {
  /** The share's id at the server, needed to revoke it. */
  id: string
  url: string
  /** Whether passwords and card numbers are hidden from the link's readers. */
  hidesSecrets?: boolean
}

export interface PublicLinkActions {
  /** After a lost response it is called again with the same `clientId`; then the server returns the existing link. */
  onCreatePublicLink: (clientId: string) => Promise<PublicShareLink>
  onRevokePublicLink?: (id: string) => Promise<unknown>
}

interface PublicLinkPanelProps extends PublicLinkActions {
  /** All links that were created since the sheet was opened. The button "取消公开" revokes all of them. */
  createdLinks: PublicShareLink[]
  onClose: () => void
}

/** Creates a link that works without an account, as soon as the panel opens, and copies it. */
export function PublicLinkPanel({
  onCreatePublicLink,
  onRevokePublicLink,
  createdLinks,
  onClose,
}: PublicLinkPanelProps) {
  const [link, setLink] = useState<PublicShareLink>()
  const [isCreating, setCreating] = useState(true)
  const [isRevoking, setRevoking] = useState(false)
  const { copied, copy } = useCopied()
  const [clientId] = useState(generateUuid)
  const isShown = useIsMounted()

  const create = async () => {
    setCreating(true)
    try {
      const created = await onCreatePublicLink(clientId)
      // If the sheet was closed meanwhile, the link is neither shown nor revoked. Nobody has it, and revoking it would
      // also end earlier links to the same messages.
      if (!isShown()) return
      createdLinks.push(created)
      setLink(created)
      if (await copy(created.url)) toast.success('公开链接已生成并复制')
      else toast.info('公开链接已生成，请手动复制')
    } catch (failure) {
      appLogger.warn('[Share] 生成公开链接失败', { error: failureText(failure) })
      if (isShown()) toast.error(messageOf(failure, '生成公开链接失败，请稍后重试'))
    } finally {
      setCreating(false)
    }
  }
  const createFirst = useEffectEvent(() => void create())
  const hasBegun = useRef(false)
  useEffect(() => {
    if (!hasBegun.current) createFirst()
    hasBegun.current = true
  }, [])

  const revoke = async () => {
    setRevoking(true)
    try {
      while (createdLinks.length) {
        await onRevokePublicLink?.(createdLinks[0]!.id)
        createdLinks.shift()
      }
      toast.success('已取消公开链接')
      onClose()
    } catch (failure) {
      appLogger.warn('[Share] 取消公开链接失败', { error: failureText(failure) })
      toast.error(messageOf(failure, '取消失败，请稍后重试'))
    } finally {
      setRevoking(false)
    }
  }

  if (!link)
    return isCreating ? (
      <p role="status" className="flex items-center justify-center gap-2 px-5 py-10 text-sm text-muted-foreground">
        <Spinner />
        正在生成链接...
      </p>
    ) : (
      <div className="grid gap-4 px-5">
        <p className="py-6 text-center text-sm text-muted-foreground">链接暂未生成</p>
        <Button onClick={() => void create()}>重试</Button>
      </div>
    )
  return (
    <div className="grid gap-3 overflow-y-auto px-5">
      <div className="rounded-card bg-fill p-4">
        <p className="text-xs text-muted-foreground">
          持有链接的人无需登录即可查看这条内容{link.hidesSecrets && '，密码和卡号除外'}
        </p>
        <p className="mt-1.5 text-sm wrap-anywhere select-all">{link.url}</p>
      </div>
      <div className="flex gap-3 *:flex-1">
        <Button
          variant="secondary"
          className="font-normal"
          onClick={async () => {
            if (await copy(link.url)) toast.success('链接已复制')
            else toast.error('复制失败，请手动选择复制')
          }}
        >
          <CopyIcon isCopied={!!copied} size={16} />
          复制链接
        </Button>
        {onRevokePublicLink && (
          <Button variant="destructive" className="font-normal" busy={isRevoking} onClick={() => void revoke()}>
            取消公开
          </Button>
        )}
      </div>
      <Button onClick={onClose}>完成</Button>
    </div>
  )
}
