import type { ReactNode } from 'react'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { Skeleton } from '@/ui/page/Skeleton'
import { LoadingBlock } from '../../LoadingBlock'
import type { AccountSettings } from '../data/useAssistantSettings'

interface KnownSettingsProps extends Pick<AccountSettings, 'isKnown' | 'isLoading' | 'retry'> {
  loadingText?: string
  children: ReactNode
}

/** Shows the controls only after the account's settings are loaded. */
export function KnownSettings(props: KnownSettingsProps) {
  const { isKnown, isLoading, retry, loadingText = '加载中...', children } = props
  if (isKnown) return children
  if (!isLoading) return <ContentUnavailable failed="设置加载失败" onRetry={retry} />
  return (
    <div className="grid gap-section">
      <LoadingBlock text={loadingText} className="h-24" />
      <Skeleton className="h-28 rounded-card" />
      <Skeleton className="h-52 rounded-card" />
    </div>
  )
}
