import type { ReactNode } from 'react'
import { Spinner } from './Spinner'

/** For pages whose shape isn't known yet. Where it is known, a skeleton is kinder. */
export function PageLoadingLayout({ header }: { header?: ReactNode }) {
  return (
    <div data-theme-page className="flex h-screen flex-col supports-[height:100dvh]:h-dvh">
      {header}
      <div className="grid grow place-items-center">
        <Spinner className="size-[22px] text-muted-foreground" />
      </div>
    </div>
  )
}
