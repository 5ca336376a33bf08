import { MessageCardShell } from '../../MessageCardShell'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { CardHeading } from './CardHeading'

export const Card = ({ props: { title, subtitle }, children }: UiElement<'Card'>) => (
  <MessageCardShell className="flex flex-col gap-2.5">
    <CardHeading title={title} subtitle={subtitle} />
    {children}
  </MessageCardShell>
)
