import { Check, CircleCheck, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import type { CreatedApiKey } from '@/services/ApiKeysApi'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'

const MARKED_MS = 2000

/** The only place where a key is seen whole. It closes by its button once the key was copied. */
export function NewKeyDialog({ created, onClose }: { created: CreatedApiKey; onClose: () => void }) {
  const [wasCopied, setWasCopied] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  const [copies, setCopies] = useState(0)
  const [isMarked, setIsMarked] = useState(false)
  useEffect(() => {
    if (!copies) return
    const timer = setTimeout(() => setIsMarked(false), MARKED_MS)
    return () => clearTimeout(timer)
  }, [copies])

  const copy = async (): Promise<boolean> => {
    const isCopied = await copyTextToClipboard(created.key)
    if (isCopied) {
      setWasCopied(true)
      setIsMarked(true)
      setCopies((count) => count + 1)
    } else {
      appLogger.error('[ApiKeyManager] Failed to copy API key')
      toast.error('复制失败，请选中密钥手动复制')
      setHasFailed(true)
    }
    return isCopied
  }
  const copyAndClose = async () => {
    if (await copy()) onClose()
  }
  const MarkIcon = isMarked ? Check : Copy
  return (
    <Dialog open onOpenChange={onClose}>
      {/* A stray press beside it would lose the key for good. */}
      <DialogContent
        className="sm:max-w-md"
        showCloseButton={false}
        onPointerDownOutside={(event) => wasCopied || event.preventDefault()}
      >
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2 text-success">
            <CircleCheck className="size-5" aria-hidden />
            API Key 创建成功
          </DialogTitle>
          <DialogDescription>请立即复制并妥善保存此密钥，关闭后将无法再次查看完整密钥</DialogDescription>
        </DialogHeader>
        <dl className="grid gap-1 text-sm">
          <dt className="text-xs text-muted-foreground">名称</dt>
          <dd className="wrap-anywhere">{created.name}</dd>
          <dt className="mt-2 text-xs text-muted-foreground">API Key</dt>
          <dd className="flex items-start gap-2">
            <code className="min-w-0 grow rounded-control bg-fill px-3 py-2 break-all select-all">{created.key}</code>
            <Button variant="outline" size="icon" aria-label={isMarked ? '已复制' : '复制'} onClick={() => void copy()}>
              <MarkIcon className="size-4" aria-hidden />
            </Button>
          </dd>
        </dl>
        <Button onClick={() => void copyAndClose()}>
          {wasCopied ? <Check className="size-4" aria-hidden /> : <Copy className="size-4" aria-hidden />}
          {wasCopied ? '已复制，关闭' : '复制并关闭'}
        </Button>
        {hasFailed && !wasCopied && (
          <Button variant="ghost" onClick={onClose}>
            已手动保存，关闭
          </Button>
        )}
      </DialogContent>
    </Dialog>
  )
}
