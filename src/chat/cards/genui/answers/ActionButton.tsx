import { appRouter } from '@/core/navigation/appRouter'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { toInAppPath } from '@/core/navigation/inAppPath'
import { isSafeLinkHref } from '@/core/navigation/safeLinks'
import { Button } from '@/ui/form/Button'
import { copyWithToast } from '@/ui/form/copyWithToast'
import type { UiElement } from '../catalog/ChatUiCatalog'

/** A button in a reply that opens a page or copies a text. */
export const ActionButton = ({ props: { label, action, value = '', variant } }: UiElement<'Button'>) => (
  <Button
    size="sm"
    variant={!variant || variant === 'primary' ? 'default' : 'outline'}
    className="max-w-full grow self-stretch tablet:min-w-34 tablet:grow-0 tablet:self-start"
    onClick={() => (action === 'navigate' ? openTarget(value) : void copyWithToast(value))}
  >
    <span className="truncate">{label}</span>
  </Button>
)

/** Opens a page of the app or a safe link, and nothing else: the address was written by a model and may be anything. */
function openTarget(target: string): void {
  const path = toInAppPath(target)
  if (path) appRouter.push(path)
  else if (isSafeLinkHref(target)) openExternalUrl(target)
}
