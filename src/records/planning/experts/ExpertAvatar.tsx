import type { ComponentProps } from 'react'
import { cn } from '@/ui/cn'
import { Avatar } from '@/ui/page/Avatar'

interface ExpertAvatarProps extends ComponentProps<typeof Avatar> {
  isSteward?: boolean
}

/** The picture or initial of an expert. Only the assistant's own one (`isSteward`) has the accent colour. */
export const ExpertAvatar = ({ isSteward, className, ...props }: ExpertAvatarProps) => (
  <Avatar className={cn(!isSteward && 'bg-fill text-foreground', className)} {...props} />
)
