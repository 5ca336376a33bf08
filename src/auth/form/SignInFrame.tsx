import type { ReactNode } from 'react'
import { Spinner } from '@/ui/page/Spinner'

const RIDGES = [
  'M0 400V153C40 150 80 147 120 145S200 149 240 145S320 123 360 120S440 125 480 125S560 127 600 124S680 112 720 107S800 102 840 97S920 75 960 77S1040 99 1080 108S1160 120 1200 127S1280 146 1320 149S1400 147 1440 146V400z',
  'M0 400V207C40 211 80 219 120 217S200 206 240 200S320 187 360 184S440 181 480 182S560 182 600 189S680 219 720 226S800 228 840 229S920 236 960 234S1040 222 1080 219S1160 215 1200 216S1280 225 1320 224S1400 213 1440 208V400z',
  'M0 400V276C40 280 80 283 120 287S200 295 240 301S320 320 360 322S440 314 480 312S560 313 600 312S680 305 720 304S800 306 840 307S920 310 960 307S1040 292 1080 287S1160 284 1200 282S1280 271 1320 273S1400 287 1440 294V400z',
]

/** The layout of the sign-in pages: one column in front of hills. In a wide window, the column is a card. */
export function SignInFrame({ children }: { children: ReactNode }) {
  return (
    <main className="relative flex min-h-dvh flex-col items-center px-6 pt-[calc(var(--safe-area-top)+1rem)] pb-[calc(var(--safe-area-bottom)+1rem)]">
      <svg
        aria-hidden="true"
        viewBox="0 0 1440 400"
        preserveAspectRatio="xMidYMax slice"
        className="fixed inset-x-0 bottom-0 h-2/5 w-full fill-primary/5"
      >
        {RIDGES.map((ridge) => (
          <path key={ridge} d={ridge} />
        ))}
      </svg>
      <div className="relative m-auto grid w-full max-w-90 gap-5 tablet:max-w-104 tablet:rounded-panel tablet:border tablet:border-border tablet:bg-card tablet:p-9 tablet:pb-7">
        {children}
      </div>
    </main>
  )
}

/** Shown while the user has to wait for the sign-in. */
export const SignInProgress = ({ text }: { text: string }) => (
  <SignInFrame>
    <div className="flex flex-col items-center gap-4 py-16 text-sm text-muted-foreground">
      <Spinner className="size-6 text-primary" label={text} />
      <p aria-hidden="true">{text}</p>
    </div>
  </SignInFrame>
)
