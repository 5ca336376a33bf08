/*
 * Shows the state of the vault encryption run and lets the user start or pause it. It keeps no
 * state itself: everything it renders comes from the useVaultMigration store, which runMigration
 * updates as it goes. The two buttons call into the same module, and the banner changes when the
 * store does.
 */
import { TriangleAlert } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { Spinner } from '@/ui/page/Spinner'
import { pauseMigration, runMigration, useVaultMigration } from './vaultMigration'

/** Shown while the space contains files that aren't encrypted yet. */
export function VaultMigrationBanner() {
  const { needsEncryption, running, total, completed, failed, currentName } = useVaultMigration()
  // A run's last status check can clear needsEncryption before the run has ended, so running is
  // tested as well.
  if (!running && !needsEncryption) return null
  // The comparison yields false for zero failures, whereas a bare 0 would be rendered as text. The
  // count outlives the run and is reset when the next one starts.
  const failures = failed > 0 && <p className="text-xs text-destructive">{failed} 项失败</p>
  // Failed files don't move the bar: with 8 of 10 encrypted and 2 failed it stays at 80. While
  // total is still 0, the bar gets 0 instead of NaN.
  return (
    <Surface data-private="" role="group" aria-label="加密旧内容" className="flex gap-3 rounded-card p-card text-sm">
      {running ? (
        <Spinner className="mt-0.5 size-5 shrink-0 text-primary" />
      ) : (
        <TriangleAlert size={20} aria-hidden className="shrink-0 text-warning" />
      )}
      <div className="grid min-w-0 grow gap-2">
        <h2 className="font-semibold">{running ? '正在加密隐私内容' : '有旧内容尚未加密'}</h2>
        {running ? (
          <>
            <p className="truncate text-xs text-muted-foreground tabular-nums">
              请保持解锁：{completed}/{total}
              {currentName && ` · ${currentName}`}
            </p>
            <ProgressBar value={total ? (completed / total) * 100 : 0} ariaLabel="正在加密隐私内容" className="h-1" />
          </>
        ) : (
          <p className="text-xs text-muted-foreground">
            端到端加密开启后，旧隐私文件需要在本机加密一次；原文件在校验通过前不会被删除。
          </p>
        )}
        {failures}
        {running ? (
          <Button variant="secondary" size="sm" className="justify-self-start" onClick={pauseMigration}>
            暂停（下次继续）
          </Button>
        ) : (
          <Button size="sm" className="justify-self-start" onClick={() => void runMigration()}>
            立即加密
          </Button>
        )}
      </div>
    </Surface>
  )
}
