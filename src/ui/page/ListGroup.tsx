import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'wouter'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

interface ListGroupProps {
  heading?: ReactNode
  /** An explanation of the whole group, in one or two lines below it. */
  note?: ReactNode
  /** Without a background, for a group in a sheet. */
  isPlain?: boolean
  className?: string
  children: ReactNode
}

/** A card with several rows, separated by thin lines. */
export function ListGroup({ heading, note, isPlain = false, className, children }: ListGroupProps) {
  return (
    <section className={className}>
      {heading && <h2 className={cn('pb-2 text-xs text-muted-foreground', !isPlain && 'px-1')}>{heading}</h2>}
      {isPlain ? (
        <div className="-mx-4 wrap-anywhere break-keep *:before:right-4">{children}</div>
      ) : (
        <Surface className="overflow-hidden rounded-card">{children}</Surface>
      )}
      {note && <p className="px-1 pt-2 text-xs text-pretty text-muted-foreground">{note}</p>}
    </section>
  )
}

interface ListRowProps {
  /** A brand icon, shown on a tile. */
  icon?: ReactNode
  title: ReactNode
  description?: ReactNode
  /** The current setting, muted, at the right. */
  value?: ReactNode
  /** A switch or small button at the right, for a row that can't be pressed itself. */
  control?: ReactNode
  href?: string
  onClick?: () => void
  className?: string
}

export function ListRow(props: ListRowProps) {
  const { icon, title, description, value, control, href, onClick } = props
  const leadsOn = !!href || !!onClick
  const className = cn(
    'group relative flex min-h-row w-full items-center gap-3 px-4 py-2.5 text-left leading-5.5 -outline-offset-2 md:text-sm md:leading-5.5',
    // The line above the row begins where its text begins.
    'before:absolute before:top-0 before:right-0 before:h-px before:bg-border first:before:hidden',
    icon ? 'before:left-15.5' : 'before:left-4',
    leadsOn && 'transition-colors hover:bg-fill',
    props.className,
  )
  const content = (
    <>
      {icon && (
        <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile) [&>*]:size-5.5">
          {icon}
        </span>
      )}
      <span className="min-w-0 grow">
        <span className="block">{title}</span>
        {description && (
          <span className="mt-0.5 block text-xs wrap-anywhere break-keep text-muted-foreground">{description}</span>
        )}
      </span>
      {value && <span className="shrink-0 text-sm whitespace-nowrap text-muted-foreground">{value}</span>}
      {control}
      {leadsOn && <ChevronRight className="size-4 shrink-0 text-muted-foreground" />}
    </>
  )
  if (href)
    return (
      <Link href={href} className={className}>
        {content}
      </Link>
    )
  if (onClick)
    return (
      <button type="button" onClick={onClick} className={className}>
        {content}
      </button>
    )
  return <div className={className}>{content}</div>
}
