import { TriangleAlert } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { writeOnce } from '@/core/http/writeOnce'
import { appLogger } from '@/core/log/appLogger'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { Surface } from '@/ui/overlays/Surface'
import { VaultApi } from '../api/VaultApi'
import { endMigration } from '../migration/vaultMigration'
import { fetchVaultStatus } from '../session/usePrivacyVaultStore'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { PurgeVaultDialog } from './PurgeVaultDialog'

interface CloseVaultSectionProps {
  fileCount: number
  hasWords?: boolean
  onClosed: () => void
}

/**
 * The user can turn off an empty space. A space with files can only be turned off by deleting all of them. During a
 * transfer neither is offered, because files that are being moved out would be deleted too.
 */
export function CloseVaultSection({ fileCount, hasWords, onClosed }: CloseVaultSectionProps) {
  const isMoving = useVaultTransferState(({ running }) => running)
  if (isMoving) return <Section text="还有文件正在移出或加密，完成后才能关闭隐私空间。" />
  if (fileCount > 0) return <PurgeVault fileCount={fileCount} hasWords={hasWords} onClosed={onClosed} />
  return <CloseEmptyVault onClosed={onClosed} />
}

function CloseEmptyVault({ onClosed }: Pick<CloseVaultSectionProps, 'onClosed'>) {
  const [isAsking, setIsAsking] = useState(false)
  const { isBusy, run } = useBusy()
  const close = async () => {
    const hasClosed = await run(async () => {
      await writeOnce(VaultApi.disableVault, async () => !(await fetchVaultStatus()).enabled)
      appLogger.info('[PrivacyVault] 隐私空间已关闭')
      toast.success('隐私空间已关闭')
    }, '关闭失败，请先移出并解密全部隐私文件')
    setIsAsking(false)
    if (hasClosed) onClosed()
  }
  return (
    <Section
      text="关闭后将删除解锁密码与主密钥信封。请确认隐私空间内已无文件；若仍有文件，需先全部移出后才能关闭。"
      button={
        <Action side="关闭" busy={isBusy} onClick={() => setIsAsking(true)}>
          关闭隐私空间
        </Action>
      }
    >
      <DeleteConfirmDialog
        open={isAsking}
        onOpenChange={(isOpen) => setIsAsking(isOpen || isBusy)}
        onConfirm={() => void close()}
        isDeleting={isBusy}
        title="关闭隐私空间"
        confirm="关闭"
        description="确定关闭隐私空间吗？关闭后解锁密码将被清除；已设为隐私的文件保持隐藏，需逐个取消隐私后才能恢复。"
      />
    </Section>
  )
}

function PurgeVault({ fileCount, hasWords, onClosed }: CloseVaultSectionProps) {
  const [isAsking, setIsAsking] = useState(false)
  const { isBusy, run } = useBusy()
  const purge = async () => {
    const hasClosed = await run(async () => {
      const counts = await writeOnce(VaultApi.disableVaultAndPurge, async () => {
        const { enabled, privacyFileCount } = await fetchVaultStatus()
        return enabled || privacyFileCount ? undefined : { deletedFiles: fileCount }
      })
      endMigration()
      recordsChanged('subscriptions')
      appLogger.info('[PrivacyVault] 隐私空间已关闭并删除全部内容', counts)
      toast.success(`隐私空间已关闭，已删除 ${counts.deletedFiles} 个文件`)
    }, '删除失败，请稍后重试')
    setIsAsking(false)
    if (hasClosed) onClosed()
  }
  return (
    <Section
      title="暂不能关闭隐私空间"
      text={
        <>
          隐私空间还有 {fileCount}{' '}
          个文件。请先将所有文件移出隐私空间（取消隐私）后再关闭；也可以选择「关闭并删除全部内容」，
          <span className="text-foreground">永久删除全部隐私内容（不可恢复）。</span>
        </>
      }
      button={
        <Action side="永久删除" busy={isBusy} onClick={() => setIsAsking(true)}>
          关闭并删除全部内容
        </Action>
      }
    >
      {isAsking && (
        <PurgeVaultDialog
          fileCount={fileCount}
          hasWords={hasWords}
          isDeleting={isBusy}
          onClose={() => setIsAsking(isBusy)}
          onConfirm={() => void purge()}
        />
      )}
    </Section>
  )
}

interface SectionProps {
  title?: string
  text: ReactNode
  button?: ReactNode
  children?: ReactNode
}

const Section = ({ title, text, button, children }: SectionProps) => (
  <Surface
    as="section"
    className={cn(
      'rounded-card px-4 pt-4 pb-5 md:grid md:grid-cols-[minmax(0,1fr)_auto] md:items-end md:gap-x-8 md:p-5',
      title && 'border-destructive/45 bg-destructive-soft/30',
    )}
  >
    <div>
      {title && (
        <h2 className="mb-1 flex items-center gap-2 font-semibold text-destructive">
          <TriangleAlert className="size-5" />
          {title}
        </h2>
      )}
      <p className="text-sm text-pretty wrap-anywhere break-keep text-muted-foreground">{text}</p>
    </div>
    {button}
    {children}
  </Surface>
)

interface ActionProps {
  /** The consequence in one word, shown at the end of the button. */
  side: string
  busy: boolean
  onClick: () => void
  children: string
}

const Action = ({ side, children, ...rest }: ActionProps) => (
  <Button variant="destructive" {...rest} className="mt-4 w-full justify-between px-4 md:mt-0 md:w-auto md:gap-3">
    {children}
    <span className="text-xs font-normal">{side}</span>
  </Button>
)
