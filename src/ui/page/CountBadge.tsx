/** The number of new items. */
export const CountBadge = ({ count }: { count: number }) => (
  <span className="grid h-4.5 min-w-4.5 shrink-0 place-items-center rounded-full bg-badge px-1.25 text-2xs leading-none font-semibold text-badge-foreground tabular-nums">
    {count > 99 ? '99+' : count}
  </span>
)
