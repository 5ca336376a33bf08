import { CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import type { CreatedApiKey } from '@/services/ApiKeysApi'
import { Button } from '@/ui/form/Button'
import { CopyIcon } from '@/ui/form/CopyIcon'
import { useCopied } from '@/ui/form/useCopied'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'

/** Shows a new key. It is never shown again, so the dialog can't be closed before the key was copied. */
export function NewKeyDialog({ created, onClose }: { created: CreatedApiKey; onClose: () => void }) {
  const [wasCopied, setWasCopied] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  const { copied, copy } = useCopied()
  const copyKey = async (): Promise<boolean> => {
    const hasWorked = await copy(created.key)
    if (hasWorked) setWasCopied(true)
    else {
      appLogger.error('[ApiKeyManager] Failed to copy API key')
      toast.error('复制失败，请选中密钥手动复制')
      setHasFailed(true)
    }
    return hasWorked
  }
  const copyAndClose = async () => {
    if (await copyKey()) onClose()
  }
  return (
    // Until the key was copied, Escape, the back button and clicks outside are ignored: the key would be lost.
    <Dialog open onOpenChange={() => wasCopied && onClose()}>
      <DialogContent className="sm:max-w-md" showCloseButton={false}>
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
            <Button
              variant="outline"
              size="icon"
              aria-label={copied ? '已复制' : '复制'}
              onClick={() => void copyKey()}
            >
              <CopyIcon isCopied={!!copied} />
            </Button>
          </dd>
        </dl>
        <Button onClick={() => void copyAndClose()}>
          <CopyIcon isCopied={wasCopied} />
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
