import { ExternalLink } from 'lucide-react'
import { createPortal } from 'react-dom'
import { appRouter } from '@/core/navigation/appRouter'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { useDetailPaneStore } from './detailPaneStore'

interface OpenPageButtonProps {
  href: string
  /** The element in the pane's header where the button is rendered. */
  headerActionsHost?: HTMLElement | null
}

/** Opens a record's own page. Some records can only be edited there, not in the detail pane. */
export function OpenPageButton({ href, headerActionsHost }: OpenPageButtonProps) {
  const open = () => {
    appRouter.push(href)
    // Otherwise the same record would be shown twice, side by side.
    useDetailPaneStore.getState().close()
  }
  return (
    headerActionsHost &&
    createPortal(
      <HeaderIconButton ariaLabel="打开完整页面" title="打开完整页面" onClick={open}>
        <ExternalLink />
      </HeaderIconButton>,
      headerActionsHost,
    )
  )
}
