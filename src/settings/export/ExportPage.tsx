import { History } from 'lucide-react'
import { useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { SettingsFrame } from '../SettingsFrame'
import { ExportForm } from './ExportForm'
import { ExportHistoryList } from './ExportHistoryList'
import { ExportTaskStatus } from './ExportTaskStatus'

const TITLE = '导出数据'

/** All that the user has written, as one archive to keep. */
export function ExportPage() {
  const isOnline = useOnlineStatus()
  const [taskId, setTaskId] = useState<string>()
  const [showsHistory, setShowsHistory] = useState(false)
  if (!isOnline)
    return (
      <SettingsFrame title={TITLE}>
        <NeedsNetworkNotice feature={TITLE} description="导出需要联网生成归档文件；历史导出记录仍可离线查看。" />
        <ExportHistoryList canDownload={false} />
      </SettingsFrame>
    )
  return (
    <SettingsFrame
      title={showsHistory ? '导出记录' : TITLE}
      onBack={showsHistory ? () => setShowsHistory(false) : undefined}
      actions={
        // Wide windows show no way back beside the settings' own navigation: there the button closes the list too.
        <HeaderIconButton
          ariaLabel={showsHistory ? '关闭导出记录' : '导出记录'}
          className={showsHistory ? 'bg-fill max-md:hidden' : undefined}
          onClick={() => setShowsHistory(!showsHistory)}
        >
          <History />
        </HeaderIconButton>
      }
    >
      {showsHistory && <ExportHistoryList />}
      {!showsHistory && !taskId && <ExportForm onSubmit={setTaskId} />}
      {!showsHistory && taskId && (
        <ExportTaskStatus
          key={taskId}
          taskId={taskId}
          onRetry={() => setTaskId(undefined)}
          onBack={() => navigateBack(appRouter, { fallback: '/profile' })}
        />
      )}
    </SettingsFrame>
  )
}
