import type { ComponentProps, ReactNode } from 'react'

interface QuickButtonProps extends ComponentProps<'button'> {
  icon: ReactNode
  /** The state of a toggle button. Undefined for a button that opens something. */
  isOn?: boolean
}

/** A round button below a timer, with a caption. */
export const QuickButton = ({ icon, isOn, children, ...rest }: QuickButtonProps) => (
  <button
    type="button"
    aria-pressed={isOn}
    {...rest}
    className="group grid min-w-15 content-start justify-items-center gap-1.5 text-2xs whitespace-nowrap text-muted-foreground aria-pressed:text-foreground max-[22rem]:whitespace-normal"
  >
    <span className="grid size-[min(2.75rem,14vw)] place-items-center rounded-full bg-fill group-hover:bg-fill-hover group-aria-pressed:bg-primary-soft group-aria-pressed:text-primary group-aria-pressed:shadow-[inset_0_0_0_1px_var(--primary-line)] [&_svg]:size-5">
      {icon}
    </span>
    {children}
  </button>
)
