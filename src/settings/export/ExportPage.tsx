import { History } from 'lucide-react'
import { useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { SettingsFrame } from '../SettingsFrame'
import { ExportForm } from './ExportForm'
import { ExportHistoryList, exportHistoryQuery } from './ExportHistoryList'
import { ExportTaskStatus } from './ExportTaskStatus'

const TITLE = '导出数据'

/** Exports the chosen types of the user's records as one archive. */
export function ExportPage() {
  const isOnline = useOnlineStatus()
  // Loaded before the user opens the list, because it has to be available offline.
  useLocalFirstQuery(exportHistoryQuery)
  /** The export that was started on this page. Its progress is shown in place of the form. */
  const [taskId, setTaskId] = useState<string>()
  const [showsHistory, setShowsHistory] = useState(false)
  const isChoosing = isOnline && !showsHistory && !taskId
  return (
    <SettingsFrame
      title={isOnline && showsHistory ? '导出记录' : TITLE}
      onBack={isOnline && showsHistory ? () => setShowsHistory(false) : undefined}
      actions={
        // Wide windows have no back button beside the settings navigation, so this button also closes the list.
        isOnline && (
          <HeaderIconButton
            ariaLabel={showsHistory ? '关闭导出记录' : '导出记录'}
            className={showsHistory ? 'bg-fill max-md:hidden' : undefined}
            onClick={() => setShowsHistory(!showsHistory)}
          >
            <History />
          </HeaderIconButton>
        )
      }
    >
      {!isOnline && (
        <NeedsNetworkNotice feature={TITLE} description="导出需要联网生成归档文件；历史导出记录仍可离线查看。" />
      )}
      {(showsHistory || !isOnline) && <ExportHistoryList canDownload={isOnline} />}
      {/* Hidden instead of unmounted, so that the selection survives a short connection loss. */}
      <div className={isChoosing ? 'contents' : 'hidden'}>
        <ExportForm onSubmit={setTaskId} />
      </div>
      {isOnline && !showsHistory && taskId && (
        <ExportTaskStatus
          key={taskId}
          taskId={taskId}
          onOver={() => setTaskId(undefined)}
          onBack={() => navigateBack(appRouter, { fallback: '/profile' })}
        />
      )}
    </SettingsFrame>
  )
}
