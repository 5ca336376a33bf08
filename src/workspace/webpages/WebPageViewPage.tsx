import { Minimize2, RefreshCw, Share2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { useScreenOrientationLock } from '@/core/device/useScreenOrientationLock'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isAndroidNative } from '@/media/files/fileActions'
import { SHARE_SHEET_LAYERS, ShareDestinationSheet } from '@/media/share/ShareDestinationSheet'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { forgetWebPage } from '@/previews/webpages/forgetWebPage'
import { useWebPage } from '@/previews/webpages/useWebPage'
import { WebPageBody } from '@/previews/webpages/WebPageBody'
import { GroupsApi } from '@/services/GroupsApi'
import { WebPageApi } from '@/services/WebPageApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'
import { WebPageHeader } from './WebPageHeader'
import { WebPageInfoSheet } from './WebPageInfoSheet'

const UNTITLED = 'AI 生成网页'

export function WebPageViewPage() {
  const token = new URLSearchParams(useSearch()).get('token') ?? ''
  const { isAuthenticated, isLoading } = useAuth()
  const [reloadKey, setReloadKey] = useState(0)
  const [overlay, setOverlay] = useState<'info' | 'delete' | 'share'>()
  const [isImmersive, setImmersive] = useState(false)
  const [isLandscape, setLandscape] = useState(false)
  const { isBusy: isDeleting, run } = useBusy()
  const state = useWebPage(token, { enabled: isAuthenticated, reloadKey })
  const { html } = state
  // The owner may have made the page private since it was cached, so its title is hidden until access is confirmed.
  const named = state.isUnconfirmed ? null : state.page
  // If the page was deleted, only its title is shown.
  const page = state.error ? null : named
  const isOffline = !useOnlineStatus()
  const title = named?.title || UNTITLED
  const origin = named && !named.isUploaded ? '本页面由 AI 生成' : undefined
  const goBack = () => navigateBack(appRouter)

  // The command palette and the assistant open this route without a token. The user is then sent to the list of pages.
  const isNameless = !token && isAuthenticated
  useEffect(() => {
    if (isNameless) appRouter.replace('/pages/list')
  }, [isNameless])
  useInitialPortrait()
  useScreenOrientationLock(isLandscape ? 'landscape' : undefined)
  useLeaveModeOnBack(isImmersive, () => setImmersive(false))
  useLeaveModeOnBack(isLandscape, () => setLandscape(false))

  if (isLoading || !token)
    return (
      <PageRoot className={`items-center justify-center ${FULL_HEIGHT}`}>
        <Spinner />
      </PageRoot>
    )

  const refresh = () => setReloadKey((key) => key + 1)
  const remove = async () => {
    const work = async () => {
      await WebPageApi.remove(token)
      await forgetWebPage(token)
      toast.success('网页已删除，可在回收站中恢复')
    }
    if (await run(work, '删除失败，请重试')) goBack()
    setOverlay(undefined)
  }

  return (
    <PageRoot className={cn('overflow-hidden', isImmersive ? 'fixed inset-0 z-alert bg-background' : FULL_HEIGHT)}>
      {isImmersive ? (
        <header className="flex h-header shrink-0 items-center gap-1 border-b border-border px-3 pt-safe-top">
          <HeaderIconButton ariaLabel="退出放大" title="退出放大（Esc）" onClick={() => setImmersive(false)}>
            <Minimize2 />
          </HeaderIconButton>
          <h1 className="min-w-0 truncate text-lg font-semibold">{title}</h1>
          <p className="flex-1 text-xs text-muted-foreground max-md:invisible">{origin}</p>
          <HeaderIconButton ariaLabel="刷新网页" title="刷新网页" onClick={refresh}>
            <RefreshCw />
          </HeaderIconButton>
          <HeaderIconButton ariaLabel="分享" title="分享" onClick={() => setOverlay('share')}>
            <Share2 />
          </HeaderIconButton>
        </header>
      ) : (
        <WebPageHeader
          title={title}
          origin={origin}
          hasPage={page !== null}
          hasDescription={Boolean(page?.description)}
          isLandscape={isLandscape}
          onToggleLandscape={isAndroidNative() ? () => setLandscape(!isLandscape) : undefined}
          onBack={isLandscape ? () => setLandscape(false) : goBack}
          onRefresh={refresh}
          onZoom={() => setImmersive(true)}
          onOpen={setOverlay}
        />
      )}
      <WebPageBody
        state={state}
        title={title}
        frameKey={reloadKey}
        isOffline={isOffline}
        onFailure={
          <Button variant="secondary" onClick={state.isUnread ? refresh : goBack}>
            {state.isUnread ? '重试' : '返回'}
          </Button>
        }
      />
      {page && (
        <>
          <WebPageInfoSheet
            open={overlay === 'info'}
            onClose={() => setOverlay(undefined)}
            page={page}
            title={title}
            onDownload={() => exportHtmlFile(title, html)}
          />
          <DeleteConfirmDialog
            open={overlay === 'delete'}
            onOpenChange={(open) => !isDeleting && setOverlay(open ? 'delete' : undefined)}
            isDeleting={isDeleting}
            title="删除该网页？"
            description="删除后网页将移入回收站，可在回收站中恢复；消息中的网页卡片将显示为已删除。"
            onConfirm={() => void remove()}
          />
          <ShareDestinationSheet
            open={overlay === 'share'}
            onOpenChange={(open) => setOverlay(open ? 'share' : undefined)}
            title="分享网页"
            description={title}
            onShareToGroup={(groupId) => GroupsApi.shareWebPage(groupId, { token })}
            onShareExternal={() => exportHtmlFile(title, html)}
            layerClassName={isImmersive ? SHARE_SHEET_LAYERS.viewer : undefined}
          />
        </>
      )}
    </PageRoot>
  )
}

/** Escape and the back button first leave the zoomed or landscape mode, and only then the page. */
function useLeaveModeOnBack(isOn: boolean, leave: () => void): void {
  useBackInterceptor(() => {
    if (isOn) leave()
    return isOn
  })
  useEffect(() => {
    if (!isOn) return undefined
    const leaveByKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented) return
      event.preventDefault()
      leave()
    }
    window.addEventListener('keydown', leaveByKey)
    return () => window.removeEventListener('keydown', leaveByKey)
  })
}

function useInitialPortrait(): void {
  useEffect(() => {
    if (isAndroidNative()) nativePlugins.screenOrientation.lockPortrait().catch(() => undefined)
  }, [])
}
