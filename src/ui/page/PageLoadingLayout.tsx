import type { ReactNode } from 'react'
import { FULL_HEIGHT, PageRoot } from './PageRoot'
import { Spinner } from './Spinner'

/** A page with a spinner, for pages whose layout isn't known yet. If it is known, use a skeleton. */
export function PageLoadingLayout({ header }: { header?: ReactNode }) {
  return (
    <PageRoot className={FULL_HEIGHT}>
      {header}
      <div className="grid grow place-items-center">
        <Spinner className="size-[22px] text-muted-foreground" />
      </div>
    </PageRoot>
  )
}
