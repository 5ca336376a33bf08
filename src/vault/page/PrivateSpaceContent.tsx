/*
 * Renders the unlocked private space: headers with settings and lock buttons, a stack of notices,
 * and a browser for folders and files. The browser reuses the drive's components and
 * useDriveBrowsing, but passes vaultSpace as the space to work on. Locking and settings are left
 * to the parent through callbacks. The scrolling element travels from PageLayout through state in
 * the outer component down to the browser, which hands it to the browsing hook.
 */
import { CircleAlert, Lock, Settings } from 'lucide-react'
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { DriveViewModeToggle } from '@/drive/files/DriveViewModeToggle'
import { DriveBreadcrumb } from '@/drive/folders/DriveBreadcrumb'
import { DriveFolderGrid } from '@/drive/folders/DriveFolderGrid'
import { NewFolderButton } from '@/drive/folders/NewFolderButton'
import { useDriveBrowsing } from '@/drive/page/useDriveBrowsing'
import { useOwnDrivePlace } from '@/drive/place/DrivePlace'
import { DriveTabBar } from '@/drive/tabs/DriveTabBar'
import { DriveTabPanels } from '@/drive/tabs/DriveTabPanels'
import { DRIVE_TABS } from '@/drive/tabs/driveTabs'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { VaultMigrationBanner } from '../migration/VaultMigrationBanner'
import { vaultSpace } from '../space/vaultSpace'
import { VaultTransferCard } from '../transfer/VaultTransferCard'

interface PrivateSpaceContentProps {
  /** False if the space has no PIN or pattern and is unlocked with the login password. */
  hasOwnLock: boolean
  /**
   * Called from both headers and, if the space has no lock of its own, from the hint above the
   * files.
   */
  onOpenSettings: () => void
  /**
   * This component only reports the click. It keeps rendering the space until the parent replaces
   * it.
   */
  onLock: () => void
}

/** The private space has no tab that shows all types together. */
const VAULT_TABS = DRIVE_TABS.filter(({ key }) => key !== 'all')

export function PrivateSpaceContent({ hasOwnLock, onOpenSettings, onLock }: PrivateSpaceContentProps) {
  // State instead of a ref, because VaultBrowser has to render again once PageLayout has handed
  // over its element. On the first render the value is still null, so whatever uses it must accept
  // that.
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const goBack = () => navigateBack(appRouter, { fallback: '/profile' })
  // One element placed in both headers, so that the mobile and the desktop button can't drift
  // apart. The two margins are for the two layouts.
  const lock = (
    <Button variant="secondary" size="sm" aria-label="锁定隐私空间" onClick={onLock} className="mr-2.5 md:mr-2">
      <Lock className="size-4" />
      锁定
    </Button>
  )
  // The stack of notices has the class empty:hidden because its children can all render nothing,
  // as VaultMigrationBanner does when there is nothing to encrypt. The empty grid then takes no
  // space above the files.
  return (
    <PageLayout
      fullHeight
      contentRef={setColumn}
      contentClassName="overflow-x-hidden"
      header={
        <>
          <MobileTabHeader
            sticky
            title="隐私空间"
            onBack={goBack}
            rightSlot={
              <>
                <HeaderIconButton ariaLabel="隐私空间设置" onClick={onOpenSettings}>
                  <Settings />
                </HeaderIconButton>
                {lock}
              </>
            }
          />
          <DesktopPageHeader
            sticky
            leading={<Lock className="size-4" />}
            title="隐私空间"
            onBack={goBack}
            actions={
              <>
                <Button variant="ghost" size="sm" onClick={onOpenSettings}>
                  <Settings className="size-4" />
                  设置
                </Button>
                {lock}
              </>
            }
          />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="grow pt-2 pb-[calc(var(--safe-area-bottom)+2.5rem)]">
        <div className="grid grid-cols-1 gap-stack empty:hidden">
          {!hasOwnLock && <UnlockMethodHint onOpenSettings={onOpenSettings} />}
          <VaultTransferCard />
          <VaultMigrationBanner />
        </div>
        <VaultBrowser scrollContainer={column} />
      </PageContainer>
    </PageLayout>
  )
}

/**
 * A const is not hoisted like a function, but the component above reads it only while rendering,
 * when the module has been evaluated completely.
 */
const UnlockMethodHint = ({ onOpenSettings }: { onOpenSettings: () => void }) => (
  <Surface className="flex items-start gap-3 rounded-card p-card text-sm">
    <CircleAlert size={20} aria-hidden className="shrink-0 text-muted-foreground" />
    <div className="grid grow gap-2">
      <h2 className="font-semibold">建议设置专属解锁方式</h2>
      <p className="text-xs text-muted-foreground">
        目前使用登录密码解锁。点击右上角「设置」可设置数字密码、图形密码或开启指纹解锁。
      </p>
      <Button variant="secondary" size="sm" className="justify-self-start" onClick={onOpenSettings}>
        去设置
      </Button>
    </div>
  </Surface>
)

/** The folders and files of the space. Each visit starts at the top level. */
function VaultBrowser({ scrollContainer }: { scrollContainer: HTMLElement | null }) {
  // The first tab has to be one of VAULT_TABS, which lacks the tab for all types. A folderId of
  // null stands for the top level.
  const place = useOwnDrivePlace({ tab: 'images', folderId: null })
  // The same place goes to the hook and, as activeKey, to the tab bar and the panels, so the
  // marked tab is the one whose files are loaded. What isn't named here, such as folderEdits and
  // folderDialogs, stays in browsing.
  const { breadcrumb, isLoading, openFolder, selectTab, onCreate, setSummarySlot, ...browsing } = useDriveBrowsing({
    space: vaultSpace,
    place,
    scrollContainer,
  })
  // Folders are taken out because they are shown once above the panels, whichever tab is active.
  // The default covers the time when the hook has none to offer. The remaining properties are
  // spread into DriveTabPanels.
  const { folders = [], ...tabs } = browsing.tabs
  // The status line is an empty span whose element is given to the hook through setSummarySlot, so
  // its text is not written here. It must stay mounted while the tabs change.
  return (
    <>
      <div className="flex items-center gap-1 pt-3">
        <div className="min-w-0 grow">
          <DriveBreadcrumb breadcrumb={breadcrumb} onNavigate={openFolder} rootLabel="隐私空间" RootIcon={Lock} />
        </div>
        {isLoading && <Spinner label="目录加载中" className="mr-2 size-4" />}
        <NewFolderButton onClick={onCreate} />
      </div>
      <div className="@container pt-1">
        <DriveTabBar activeKey={place.tab} tabs={VAULT_TABS} onSelect={selectTab} />
      </div>
      <DriveFolderGrid folders={folders} {...browsing.folderEdits} onOpen={({ id }) => openFolder(id)} />
      <div className="flex h-11 items-center gap-1 text-xs text-muted-foreground">
        <span ref={setSummarySlot} role="status" className="min-w-0 grow truncate tabular-nums" />
        <DriveViewModeToggle />
      </div>
      <DriveTabPanels activeKey={place.tab} tabs={VAULT_TABS} onSwipe={selectTab} {...tabs} />
      {browsing.folderDialogs}
    </>
  )
}
