/*
 * Provides three separate pieces of the drive section: its content, its upload action and its
 * composer. They take no props from each other. Each calls useMemoryDrive, whose store holds the
 * tab and folder, so opening a folder in the content also changes where the action points and what
 * the composer suggests. The URL plays no part in this place.
 */
import { Lock, MapPin } from 'lucide-react'
import { useState } from 'react'
import { assetsInspirationWithMaterial } from '@/chat/featurePage/inspiration/pageScenes'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { PageContainer } from '@/ui/page/PageContainer'
import { useDriveFolders } from '../folders/useDriveFolders'
import { useMemoryDrive } from '../place/memoryDrive'
import { driveSpace } from '../tabs/driveSpace'
import { DriveDropZone } from '../uploading/DriveDropZone'
import { DriveUploadButton } from '../uploading/DriveUploadButton'
import { DriveBrowser } from './DriveBrowser'
import { PullToVault } from './PullToVault'
import { StorageUsageBar } from './StorageUsageBar'

/** The drive as a section of the memory page, where horizontal swipes lead to the next section. */
export function DriveSegment() {
  // The element is null on the first render. Keeping it in state renders the section again once it
  // is mounted, so that the pull gesture and the browser receive it.
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const place = useMemoryDrive()
  return (
    <DriveDropZone folderId={place.folderId}>
      <div ref={setColumn} className="h-full overflow-x-hidden overflow-y-auto overscroll-contain">
        <PageContainer maxWidth="desktop" className="pt-1" style={useComposerDockPadding('7rem')}>
          <PullToVault scrollContainer={column}>
            <StorageUsageBar compact />
            <div className="grid grid-cols-[repeat(auto-fit,minmax(9.5rem,1fr))] gap-2 py-2">
              <Button variant="secondary" className="px-2 font-normal" onClick={() => appRouter.push('/map')}>
                <MapPin size={16} aria-hidden />
                足迹地图
              </Button>
              <Button variant="secondary" className="px-2 font-normal" onClick={() => appRouter.push('/private')}>
                <Lock size={16} aria-hidden className="text-primary" />
                端到端隐私保险箱
              </Button>
            </div>
            <DriveBrowser place={place} scrollContainer={column} />
          </PullToVault>
        </PageContainer>
      </div>
    </DriveDropZone>
  )
}

/**
 * Without children as a render function, unlike on the drive page, where the button's element is
 * placed into two headers.
 */
export const DriveSegmentAction = () => <DriveUploadButton place={useMemoryDrive()} />

/** The composer of the drive section. Its suggestions refer to the open folder. */
export function DriveSegmentDock() {
  // Null at the top level. The last argument of useDriveFolders is then false, and no scene is
  // built below, because a scene needs both a folder and a path.
  const { folderId } = useMemoryDrive()
  const { listing } = useDriveFolders(driveSpace, folderId, folderId !== null)
  // A listing counts only if it belongs to the open folder, so the suggestions can't name a
  // different one. Breadcrumb entries named `Trips` and `Lake` give `Trips / Lake`. Without a
  // matching listing the path is empty and the composer gets no scene.
  const path = listing?.parentId === folderId ? listing?.breadcrumb.map(({ name }) => name).join(' / ') : ''
  return (
    <PageComposer
      pathname="/notes"
      segment="assets"
      showOnDesktop
      scene={folderId && path ? assetsInspirationWithMaterial(path) : undefined}
    />
  )
}
