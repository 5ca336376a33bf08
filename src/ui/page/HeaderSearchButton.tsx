import { Search } from 'lucide-react'
import { cn } from '@/ui/cn'
import { HeaderIconButton } from './HeaderIconButton'

interface HeaderSearchButtonProps {
  onClick?: () => void
  ariaLabel?: string
  active?: boolean
  title?: string
  testId?: string
  className?: string
}

export function HeaderSearchButton(props: HeaderSearchButtonProps) {
  const { ariaLabel = '搜索', active = false, className, ...rest } = props
  return (
    <HeaderIconButton {...rest} ariaLabel={ariaLabel} className={cn(active && 'text-primary', className)}>
      <Search />
    </HeaderIconButton>
  )
}
