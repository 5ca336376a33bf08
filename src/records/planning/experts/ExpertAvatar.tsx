import { cn } from '@/ui/cn'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { Avatar } from '@/ui/page/Avatar'

interface ExpertAvatarProps {
  name: string
  src?: string | null
  isSteward?: boolean
  size?: 'sm' | 'md' | 'lg'
  className?: string
}

/** An expert's picture or initial; the assistant has its own sign. */
export function ExpertAvatar({ isSteward, src, className, ...props }: ExpertAvatarProps) {
  if (!isSteward || src) return <Avatar src={src} className={cn('bg-fill text-foreground', className)} {...props} />
  const size = { sm: 'size-8 [&_svg]:size-5', md: 'size-10 [&_svg]:size-6', lg: 'size-20 [&_svg]:size-11' }
  return (
    <span
      aria-hidden
      className={`${size[props.size ?? 'md']} grid shrink-0 place-items-center rounded-full bg-primary-soft`}
    >
      <VelmorineAssistant />
    </span>
  )
}
