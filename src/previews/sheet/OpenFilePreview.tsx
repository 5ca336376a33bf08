import { ArrowLeft, Download, ExternalLink, Share2, X } from 'lucide-react'
import { useState, type ComponentType } from 'react'
import type { BackHandler } from '@/core/navigation/BackInterceptorStack'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { fileKindFromName, isMediaKind, type FileKind } from '@/media/files/fileKinds'
import { useFileShare } from '@/media/share/useFileShare'
import { cn } from '@/ui/cn'
import { RotateScreenIcon } from '@/ui/icons/RotateScreenIcon'
import { DialogClose, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'
import { PC_SHEET_DRAWER_CLASS, PC_SHEET_MASK_CLASS, useSheetPresentation } from '@/ui/overlays/sheetPresentation'
import { HEADER_ICON_BUTTON_CLASS, HeaderIconButton } from '@/ui/page/HeaderIconButton'
import type { OpenedEntry } from '../archive/ZipPreview'
import { FilePreviewBody, zipLimitOf } from '../FilePreviewBody'
import { useFilePreviewBlob } from '../loading/useFilePreviewBlob'
import { isZoomableKind } from '../zoom/documentZoomContext'
import { DocumentZoomViewport } from '../zoom/DocumentZoomViewport'
import type { FilePreviewSheetProps } from './FilePreviewSheet'
import { LandscapeExitBar } from './LandscapeExitBar'
import { useLandscape } from './useLandscape'
import { ZipEntryPreview } from './ZipEntryPreview'

const isSlides = (kind: FileKind): boolean => kind === 'ppt' || kind === 'pptx'

/** A file with its actions. Files opened from an archive are layers above it. */
export function OpenFilePreview({ onDownload, ...file }: Omit<FilePreviewSheetProps, 'open' | 'onClose'>) {
  const { fileId, filename, fileUrl, vaultMode = false, loadBlob } = file
  const [entries, setEntries] = useState<readonly OpenedEntry[]>([])
  const entry = entries[entries.length - 1]
  const fileKind = fileKindFromName(filename)
  const kind = entry ? fileKindFromName(entry.path) : fileKind
  const canTurn = kind !== 'apk' && kind !== 'unsupported' && (Boolean(entry) || !isMediaKind(kind))
  const landscape = useLandscape()
  const isTurned = landscape.isOn && canTurn

  const openEntry = (next: OpenedEntry) => {
    landscape.leave()
    setEntries([...entries, next])
  }
  const closeEntry = () => {
    landscape.leave()
    setEntries(entries.slice(0, -1))
  }
  /** Closes one layer, for Back and Escape. Returns false if only the file itself is left. */
  const closeLayer = () => {
    if (isTurned) landscape.leave()
    else if (entry) closeEntry()
    return isTurned || entry !== undefined
  }

  const content = useFilePreviewBlob({ ...file, kind: fileKind, zipMaxBytes: zipLimitOf(filename) })
  const share = useFileShare({
    fileId,
    filename,
    activeEntry: entry?.blob,
    entryFileName: entry?.path.split(/[\\/]/).pop(),
    vaultMode,
    fileUrl,
    isOpenInBrowserKind: fileKind === 'html' && Boolean(fileUrl),
    disabled: Boolean(loadBlob),
  })
  const isDrawer = useSheetPresentation() === 'drawer'

  const title = entry?.path ?? filename
  /** An archive stays mounted below the file that was opened from it, so that it keeps its state. */
  const layerOf = (layer: OpenedEntry | undefined, at: number) => {
    const isTop = layer === entry
    const isTurnedHere = isTop && isTurned
    const shown = { landscape: isTurnedHere, onOpenEntry: openEntry }
    const body = layer ? (
      <ZipEntryPreview entry={layer} vaultMode={vaultMode} {...shown} />
    ) : (
      <FilePreviewBody {...{ content, fileId, filename, vaultMode, onDownload }} {...shown} />
    )
    const layerKind = layer ? fileKindFromName(layer.path) : fileKind
    const toggleControls = isTurnedHere ? landscape.toggleControls : undefined
    return (
      <div
        key={at}
        inert={!isTop}
        className={cn('flex flex-col', isTop ? 'min-h-0 flex-1' : 'invisible absolute inset-0')}
      >
        {isZoomableKind(layerKind) && !(isTurnedHere && isSlides(layerKind)) ? (
          <DocumentZoomViewport
            resetKey={`${fileId}|${layer?.path ?? ''}`}
            padding={isTurnedHere ? 0 : 16}
            showToolbar={content.fetchState === 'ready'}
            onClick={toggleControls}
          >
            {body}
          </DocumentZoomViewport>
        ) : (
          <div
            onClick={toggleControls}
            className={cn(
              'flex min-h-0 flex-1 flex-col',
              !isSlides(layerKind) && 'overflow-y-auto',
              !isTurnedHere && 'p-4',
            )}
          >
            {body}
          </div>
        )}
      </div>
    )
  }
  return (
    <>
      <DialogContent
        position="custom"
        showCloseButton={false}
        aria-describedby={undefined}
        onEscapeKeyDown={(event) => closeLayer() && event.preventDefault()}
        overlayClassName={cn(isDrawer && !isTurned && PC_SHEET_MASK_CLASS)}
        className={cn(
          'flex max-w-none flex-col gap-0 overflow-hidden p-0',
          isTurned
            ? 'inset-0 h-auto w-auto rounded-none border-0'
            : isDrawer
              ? PC_SHEET_DRAWER_CLASS
              : 'inset-x-0 top-auto bottom-0 mx-auto h-[85dvh] w-full max-w-3xl rounded-b-none',
        )}
      >
        <BackLayer onBack={closeLayer} />
        <header
          className={cn(
            'flex shrink-0 items-center gap-1 border-b border-border py-2.5 pr-3 pl-5',
            isTurned && 'sr-only',
          )}
        >
          {entry && <HeaderAction icon={ArrowLeft} label="返回压缩包" onClick={closeEntry} className="-ml-2" />}
          <DialogTitle title={title} className="min-w-0 flex-1 truncate">
            {title}
          </DialogTitle>
          {canTurn && <HeaderAction icon={RotateScreenIcon} label="横屏" title="横屏查看" onClick={landscape.enter} />}
          {entry && !vaultMode && (
            <HeaderAction
              icon={ExternalLink}
              label="外部打开"
              title="用外部应用打开"
              onClick={() => void share.exportEntry()}
            />
          )}
          {onDownload && !entry && (
            <HeaderAction icon={Download} label="下载" ariaLabel="下载文件" title="下载文件" onClick={onDownload} />
          )}
          {share.canShare && <HeaderAction icon={Share2} label="分享" onClick={share.openShare} />}
          <DialogClose aria-label="关闭" className={HEADER_ICON_BUTTON_CLASS}>
            <X aria-hidden />
          </DialogClose>
        </header>
        <div className="relative flex min-h-0 flex-1 flex-col">{[undefined, ...entries].map(layerOf)}</div>
        {isTurned && <LandscapeExitBar isVisible={landscape.hasControls} title={title} onExit={landscape.leave} />}
      </DialogContent>
      {share.shareSheet}
    </>
  )
}

interface HeaderActionProps {
  icon: ComponentType
  label: string
  ariaLabel?: string
  title?: string
  onClick: () => void
  className?: string
}

/** A header button. On phones it only has an icon. */
const HeaderAction = ({ icon: Icon, label, ariaLabel = label, title = label, ...button }: HeaderActionProps) => (
  <HeaderIconButton
    {...button}
    ariaLabel={ariaLabel}
    title={title}
    className={cn('text-xs sm:flex sm:w-auto sm:gap-1 sm:px-2 sm:[&_svg]:size-4', button.className)}
  >
    <Icon />
    <span className="max-sm:hidden">{label}</span>
  </HeaderIconButton>
)

/**
 * Lets "back" close one layer. It must be rendered inside the dialog, so that its interceptor is added after the
 * dialog's and is asked first. The dialog's interceptor would close all layers at once.
 */
function BackLayer({ onBack }: { onBack: BackHandler }) {
  useBackInterceptor(onBack)
  return null
}
