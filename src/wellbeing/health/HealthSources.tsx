/*
 * Lists the providers with their connection state and the time of the last synchronisation, and
 * offers to connect or disconnect each. Connecting fetches an address from the server and leaves
 * the app for it. Disconnecting first goes through a confirmation, because it also deletes the
 * data that came from that provider. Both actions share one busy state, so while one runs the
 * buttons of all rows are disabled.
 */
import { Unlink, Watch } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { HealthApi, type HealthProvider } from '@/services/HealthApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { StatusBadge } from '@/ui/page/StatusBadge'

/** Connects and disconnects fitness bands and watches. The user authorises them on the manufacturer's page. */
export function HealthSources({ providers }: { providers: readonly HealthProvider[] }) {
  // The provider whose disconnection awaits confirmation. Setting it opens the dialog, and
  // clearing it closes the dialog.
  const [asked, setAsked] = useState<HealthProvider>()
  const { isBusy, run } = useBusy()
  const isOnView = useIsOnView()
  const bind = ({ id }: HealthProvider) =>
    run(async () => {
      const { url } = await HealthApi.getAuthorizeUrl(id)
      // The user may have left the page while the address was loading. The ref is read after the
      // wait to get the present state, so that they aren't pulled away from where they are now.
      if (isOnView.current) window.location.assign(url)
    }, '获取授权地址失败')
  // Reached only through the confirmation dialog. The success message waits for the server, so a
  // failure shows the error text instead.
  const unbind = ({ id }: HealthProvider) =>
    run(async () => {
      await HealthApi.unbind(id)
      toast.success('已解除绑定并删除该数据源数据')
    }, '解除绑定失败')
  // A provider that isn't available can't be connected, but one that is already connected can
  // still be removed. `asked!` relies on the dialog being open only while a provider is set.
  return (
    <>
      <ListGroup>
        {providers.map((provider) => (
          <ListRow
            key={provider.id}
            icon={<Watch aria-hidden strokeWidth={1.75} />}
            title={
              <span className="flex flex-wrap items-center gap-x-2">
                {provider.name}
                {provider.bound && <StatusBadge tone="good">已绑定</StatusBadge>}
              </span>
            }
            description={
              <>
                <span className="block truncate">{provider.description}</span>
                {provider.lastSyncAt && (
                  <span className="block tabular-nums">
                    最近同步：{new Date(provider.lastSyncAt).toLocaleString('zh-CN')}
                  </span>
                )}
              </>
            }
            control={
              provider.bound ? (
                <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => setAsked(provider)}>
                  <Unlink size={16} aria-hidden />
                  解除
                </Button>
              ) : (
                <Button
                  variant="secondary"
                  size="sm"
                  disabled={isBusy || !provider.available}
                  onClick={() => void bind(provider)}
                >
                  绑定
                </Button>
              )
            }
          />
        ))}
      </ListGroup>
      <ConfirmDialog
        open={!!asked}
        onOpenChange={() => setAsked(undefined)}
        title="解除绑定"
        text={`解除后将同时删除从「${asked?.name ?? ''}」同步过来的健康数据（步数、心率、睡眠、运动记录），确定继续吗？`}
        confirm="解除绑定"
        isDangerous
        onConfirm={() => void unbind(asked!)}
      />
    </>
  )
}
