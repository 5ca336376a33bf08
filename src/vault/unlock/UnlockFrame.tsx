import type { ReactNode } from 'react'
import { VelmorinePrivacy } from '@/ui/icons/brandIcons'

interface UnlockFrameProps {
  sign?: ReactNode
  title: string
  text: ReactNode
  /** The line for the error always takes its space, so the page doesn't jump. */
  error: string | undefined
  children: ReactNode
}

/** The frame of all unlock screens: an icon, a title, and the form. */
export const UnlockFrame = ({ sign, title, text, error, children }: UnlockFrameProps) => (
  <section
    data-secret=""
    className="m-auto flex w-full max-w-[22.5rem] flex-col items-center text-center md:max-w-[26rem] md:rounded-panel md:border md:bg-card md:px-9 md:pt-9 md:pb-6 md:[--velmorine-icon-paper:var(--card)]"
  >
    {sign ?? <VelmorinePrivacy size={56} strokeWidth={1} />}
    <h2 className="mt-2 text-xl font-semibold">{title}</h2>
    <p className="mt-1 text-sm text-balance wrap-anywhere break-keep text-muted-foreground">{text}</p>
    <p
      role="alert"
      className="grid min-h-12 place-items-center py-1 text-sm text-balance wrap-anywhere break-keep text-destructive"
    >
      {error}
    </p>
    {children}
  </section>
)

/** A secondary action below the form, such as another way to unlock. */
export const UnlockLink = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <button
    type="button"
    onClick={onClick}
    className="mt-3 min-h-touch px-3 text-sm text-muted-foreground hover:text-foreground"
  >
    {children}
  </button>
)
