import { useEffect } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { driveApi } from '@/services/driveApi'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { previewNameOf } from '../files/previewNameOf'
import { removeFromOpenViews } from './removeFromOpenViews'

/**
 * Shows the new name of a file that is open in the detail pane or the audio player, and closes it when it is deleted or
 * made private. This may happen in this tab, in another one, or on another device. Returns the name for other views.
 */
export function useOpenFile(fileId: string | undefined): string | undefined {
  const { data, error, source } = useLocalFirstQuery({
    key: ['drive', 'open-file', { fileId }],
    schema: 1,
    enabled: !!fileId,
    policy: { persistent: false },
    fetcher: () => driveApi.getFile(fileId!),
  })
  const name = data && previewNameOf(data)
  usePaneTitle(fileId, name)
  useEffect(() => {
    if (data) useAudioPlayerStore.getState().rename(data)
  }, [data])
  // A file that can't be found from the start stays open: it may belong to a friend, or be in the trash.
  const isGone = source === 'network' && isNotFound(error)
  useEffect(() => {
    if (fileId && isGone) removeFromOpenViews({ fileIds: [fileId], privacy: false, isDeleted: true }, true)
  }, [fileId, isGone])
  return name
}
