import { hasDraggedFiles } from '@/services/uploads/folders/readDroppedItems'

/**
 * If nothing accepts a dropped file, the browser opens it in place of the app, and unsaved text is lost. Text editors
 * handle dropped files themselves, so this function ignores them.
 */
export function refuseDroppedFiles(): void {
  document.addEventListener('dragover', (event) => {
    const { dataTransfer, target } = event
    if (event.defaultPrevented || !dataTransfer || !hasDraggedFiles(dataTransfer)) return
    if (target instanceof HTMLElement && target.isContentEditable) return
    event.preventDefault()
    dataTransfer.dropEffect = 'none'
  })
}
