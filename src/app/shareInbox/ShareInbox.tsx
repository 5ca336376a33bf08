import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useAuth } from '@/auth/useAuth'
import { useChatShareImportStore, useNotesShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { useMemorySegmentNavigate } from '@/shell/navigation/segmentUrl'
import { FOR_SIGNED_OUT } from '@/ui/overlays/earlyToast'
import { importSharedFile } from './importSharedFile'
import { receiveShares } from './receiveShares'
import { useShareDraftsStore, type ShareDestination } from './shareDrafts'
import { ShareTargetSheet } from './ShareTargetSheet'

const inbox = () => useShareDraftsStore.getState()

function dropAll(): void {
  for (const { id } of inbox().drafts) inbox().removeDraft(id)
}

/** Receives what other apps share, asks for the destination and imports it there. */
export function ShareInbox() {
  const { isAuthenticated, isLoading, sessionStatus } = useAuth()
  const { drafts, destination } = useShareDraftsStore()
  const areNotesReady = useNotesShareImportStore(({ importReady }) => importReady)
  const showMemory = useMemorySegmentNavigate()
  const isImporting = useRef(false)
  const isWaitingForNotes = useRef(false)
  const count = drafts.length

  useEffect(() => receiveShares((items) => inbox().addDrafts(items)), [])

  const bring = async (target: ShareDestination) => {
    if (isImporting.current) return
    if (target === 'notes' && !areNotesReady) {
      // Only the jottings page can take the files, so it is opened first. When it is ready, `bring` is called again.
      if (!isWaitingForNotes.current) showMemory('timeline')
      isWaitingForNotes.current = true
      return
    }
    isImporting.current = true
    const { pathname } = window.location
    const hasImported = await importDrafts(target)
    isImporting.current = false
    isWaitingForNotes.current = false
    if (!hasImported) return
    // Importing a long video takes time. A user who has moved to another page meanwhile stays on it, and is only told
    // where the content is.
    if (window.location.pathname !== pathname)
      return void toast.info(target === 'notes' ? '分享的内容已放进「随记」' : '分享的内容已放进「助理」的输入框')
    if (target === 'notes') showMemory('timeline')
    else appRouter.replace('/')
  }

  const decide = useEffectEvent(() => {
    if (!count) {
      if (destination) inbox().setDestination(null)
    } else if (!isLoading && !isAuthenticated) {
      appLogger.info('[ShareInbox] 未登录，丢弃系统分享文件', { count })
      dropAll()
      toast.warning('请先登录岚汐记，再分享文件', sessionStatus === 'first-run' ? FOR_SIGNED_OUT : undefined)
    } else if (!isLoading && destination) void bring(destination)
  })
  useEffect(() => decide(), [count, destination, isLoading, isAuthenticated, areNotesReady])

  // The sheet disappears when the user has chosen. If the page changes before that, the files are discarded.
  if (!count || isLoading || !isAuthenticated || destination) return null
  return (
    <ShareTargetSheet
      onSelect={(chosen) => inbox().setDestination(chosen)}
      onCancel={() => {
        if (inbox().destination) return
        appLogger.info('[ShareInbox] 用户取消分享', { count: inbox().drafts.length })
        dropAll()
      }}
    />
  )
}

/**
 * Imports the files one after the other, including those that arrive meanwhile. If one can't be read, the others are
 * still imported.
 */
async function importDrafts(target: ShareDestination): Promise<boolean> {
  const store = target === 'notes' ? useNotesShareImportStore : useChatShareImportStore
  let hasImported = false
  for (let draft = inbox().drafts[0]; draft; draft = inbox().drafts[0]) {
    const { id, name, uri } = draft
    try {
      const { items, text } = await importSharedFile(draft)
      store.getState().pushPendingImport(items)
      if (text) store.getState().pushPendingText(text)
      hasImported = true
    } catch (failure) {
      appLogger.error('[ShareInbox] 分享文件处理失败', { name, uri, error: failureText(failure) })
      toast.error(`「${name}」导入失败，请重新分享`)
    }
    inbox().removeDraft(id)
  }
  return hasImported
}
