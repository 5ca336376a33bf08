import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { SettingsFrame } from '../SettingsFrame'
import { FeedbackForm } from './FeedbackForm'
import { FeedbackHistoryList } from './FeedbackHistoryList'

export function FeedbackPage() {
  const isOnline = useOnlineStatus()
  return (
    <SettingsFrame title="意见反馈">
      {!isOnline && (
        <CachedContentNotice description="当前离线：提交反馈需要联网；已提交的历史记录仍可查看。" className="px-1" />
      )}
      <FeedbackForm />
      <FeedbackHistoryList />
    </SettingsFrame>
  )
}
