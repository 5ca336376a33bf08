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

/** All that the user has written, as one archive to keep. */
export function ExportPage() {
  const isOnline = useOnlineStatus()
  // Read before anybody opens the list: without a link the page promises it.
  useLocalFirstQuery(exportHistoryQuery)
  /** Begun here. One from before stands in the list: it may be over, and its archive gone. */
  const [taskId, setTaskId] = useState<string>()
  const [showsHistory, setShowsHistory] = useState(false)
  const isChoosing = isOnline && !showsHistory && !taskId
  return (
    <SettingsFrame
      title={isOnline && showsHistory ? '导出记录' : TITLE}
      onBack={isOnline && showsHistory ? () => setShowsHistory(false) : undefined}
      actions={
        // Wide windows show no way back beside the settings' own navigation: there the button closes the list too.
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
      {/* What was chosen outlives a link that blinks, and a look at the archives of before. */}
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
