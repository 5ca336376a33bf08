import { useRef } from 'react'
import { toast } from 'sonner'
import { generateUuid } from '@/core/storage/generateUuid'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { workspaceApi } from '@/services/workspaceApi'

interface TypedRecordsOptions {
  openPage: (pageId: string) => void
  act: (work: () => Promise<unknown>) => Promise<boolean>
}

/** Adds the records that the user types into the text field below the workspace, such as 跑步 5 公里. */
export function useTypedRecords({ openPage, act }: TypedRecordsOptions) {
  /** The last request, until the server responds to it. If the user sends the same text again, its id is reused. */
  const unanswered = useRef<{ text: string; clientId: string }>(undefined)
  /** Resolves to false if the text isn't clearly a record, and to undefined if the request has failed. */
  return async (text: string, shownPageId: string): Promise<boolean | undefined> => {
    let isAdded: boolean | undefined
    await act(async () => {
      if (unanswered.current?.text !== text) unanswered.current = { text, clientId: generateUuid() }
      const { said, pageId } = await workspaceApi.addRecordFromText(text, unanswered.current.clientId)
      unanswered.current = undefined
      isAdded = said !== undefined
      if (!said) return
      const action = pageId && pageId !== shownPageId && { label: '查看', onClick: () => openPage(pageId) }
      toast.success(markdownToPlainText(said), action ? { action } : undefined)
    })
    return isAdded
  }
}
