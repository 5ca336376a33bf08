import { useEffect, useEffectEvent } from 'react'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { isNotFound } from '@/core/http/ApiError'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { driveApi } from '@/services/driveApi'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { previewNameOf } from '../files/previewNameOf'
import { removeFromOpenViews } from './removeFromOpenViews'

interface OpenFileOptions {
  /** The file is in the private space. */
  isPrivate?: boolean
  /** Closes the viewer. The detail pane and the audio player don't need it: `removeFromOpenViews` closes them. */
  onGone?: () => void
}

/**
 * Every viewer and player of files calls this while a file is open. It closes the file when it is deleted or made
 * private: in this tab, in another one, or on another device. It also shows the new name of a renamed file in the detail
 * pane and the audio player, and returns the name for other views.
 */
export function useOpenFile(fileId: string | undefined, { isPrivate = false, onGone }: OpenFileOptions = {}) {
  const { data, error, source } = useLocalFirstQuery({
    key: ['drive', 'open-file', { fileId }],
    schema: 1,
    enabled: !!fileId && !isPrivate,
    policy: { persistent: false },
    fetcher: () => driveApi.getFile(fileId!),
  })
  const name = data && previewNameOf(data)
  usePaneTitle(fileId, name)
  useEffect(() => {
    if (data) useAudioPlayerStore.getState().rename(data)
  }, [data])

  const close = useEffectEvent(() => onGone?.())
  // A file that can't be found from the start stays open: it may belong to a friend, or be in the trash.
  const isGone = source === 'network' && isNotFound(error)
  useEffect(() => {
    if (!fileId || !isGone) return
    removeFromOpenViews({ fileIds: [fileId], privacy: false, isDeleted: true })
    close()
  }, [fileId, isGone])
  useEffect(() => {
    if (!fileId) return undefined
    const follow = (event: Event) => {
      const { fileIds, privacy, isDeleted } = (event as CustomEvent<PrivacyChange>).detail
      if ((isDeleted || (privacy && !isPrivate)) && fileIds.includes(fileId)) close()
    }
    window.addEventListener('privacy:vault-changed', follow)
    return () => window.removeEventListener('privacy:vault-changed', follow)
  }, [fileId, isPrivate])
  return name
}
