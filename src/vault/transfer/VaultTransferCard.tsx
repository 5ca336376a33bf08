import { LoaderCircle, ShieldCheck, X } from 'lucide-react'
import { useEffect } from 'react'
import { toast } from 'sonner'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { cancelVaultTransfers } from './vaultTransferQueue'
import { NOTICE, useVaultTransferState, vaultTransferPercent, vaultTransferTitle } from './vaultTransferState'

/**
 * The progress of files that are moved into or out of the private space. A click opens the place where they will be.
 */
export function VaultTransferCard() {
  const state = useVaultTransferState()
  const { running, kind, total, completed, failed, currentName, currentStage } = state
  // Closes the toast with the same progress, but only while the user can see this card. The card stays mounted when the
  // user opens another page, and the toast is needed there.
  const { pageActive, segmentActive } = usePageActivity()
  const isOnView = pageActive && segmentActive
  useEffect(() => {
    if (running && isOnView) toast.dismiss(NOTICE)
  }, [running, isOnView])
  if (!running) return null
  const isRelease = kind === 'release'
  const percent = vaultTransferPercent(state)
  const title = vaultTransferTitle(state)
  return (
    <Surface
      data-private=""
      data-vault-transfer={isOnView || undefined}
      role="group"
      aria-label={title}
      className="flex items-center gap-3 rounded-card p-card"
    >
      <span className="grid size-10 shrink-0 place-items-center rounded-full bg-primary-soft text-primary">
        {isRelease ? (
          <ShieldCheck size={20} aria-hidden />
        ) : (
          <LoaderCircle size={20} aria-hidden className="animate-spin" />
        )}
      </span>
      <button
        type="button"
        onClick={() => appRouter.push(isRelease ? '/drive' : '/private')}
        className="grid min-w-0 grow gap-1.5 text-left"
      >
        <span className="flex items-baseline justify-between gap-2 text-sm">
          <b className="truncate font-semibold">{title}</b>
          <span className="text-xs text-muted-foreground tabular-nums">
            {Math.min(completed + 1, total)}/{total}
          </span>
        </span>
        <span className="flex items-center gap-2">
          <ProgressBar value={percent} ariaLabel={title} className="h-1 grow" />
          <span className="text-2xs text-muted-foreground tabular-nums">{percent}%</span>
        </span>
        <span className="truncate text-xs text-muted-foreground">
          {currentStage && `${currentStage} · `}
          {currentName ?? '准备中'}
          {failed > 0 && `（${failed} 项失败）`}
        </span>
      </button>
      <HeaderIconButton
        ariaLabel="停止后台加解密"
        onClick={cancelVaultTransfers}
        className="shrink-0 rounded-full bg-fill"
      >
        <X />
      </HeaderIconButton>
    </Surface>
  )
}
