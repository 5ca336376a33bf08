import { hasDraggedFiles } from '@/services/uploads/folders/readDroppedItems'

/**
 * Dropped where nothing takes it, a file would open in place of the app, and what was written would be gone. An editor
 * takes files without a word to the browser.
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
