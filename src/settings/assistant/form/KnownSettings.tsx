import type { ReactNode } from 'react'
import { NothingToShow } from '@/ui/page/NothingToShow'
import { Skeleton } from '@/ui/page/Skeleton'
import type { AccountSettings } from '../data/useAssistantSettings'

interface KnownSettingsProps extends Pick<AccountSettings, 'isKnown' | 'isLoading' | 'retry'> {
  children: ReactNode
}

/** What changes the account's settings stands there only when they are known. */
export function KnownSettings({ isKnown, isLoading, retry, children }: KnownSettingsProps) {
  if (isKnown) return children
  if (!isLoading) return <NothingToShow failed="设置加载失败" onRetry={retry} />
  return (
    <div role="status" aria-label="加载中..." className="grid gap-section">
      <Skeleton className="h-24 rounded-card" />
      <Skeleton className="h-28 rounded-card" />
      <Skeleton className="h-52 rounded-card" />
    </div>
  )
}
