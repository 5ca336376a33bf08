import type { ReactNode } from 'react'
import { FULL_HEIGHT, PageRoot } from './PageRoot'
import { Spinner } from './Spinner'

/** For pages whose shape isn't known yet. Where it is known, a skeleton is kinder. */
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
