import { toast } from 'sonner'
import { create } from 'zustand'
import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
import { useAppVersion } from '@/core/http/appVersion'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getPlatformName } from '@/core/platform/platform'
import { endsWithSession } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { useBusy } from '@/ui/form/useBusy'
import { feedbackApi, type FeedbackType } from './feedbackApi'

export const MAX_LENGTH = 2000
export const MAX_SCREENSHOTS = 4
const MIN_LENGTH = 5

interface Draft {
  type: FeedbackType
  content: string
  contact: string
  screenshots: { id: string; url: string }[]
}

const EMPTY: Draft = { type: 'bug', content: '', contact: '', screenshots: [] }

/** The input. It is kept until it has been sent, even if the page is closed or the session expires. */
const feedbackDraft = createFormDraft<Draft>('feedback')
/** The requests continue when the page is closed, so the form has to be disabled when it is opened again. */
const useFeedbackRequests = create(() => ({ isSending: false, isAdding: false }))
endsWithSession(useFeedbackRequests)

const change = (changes: Partial<Draft>) => feedbackDraft.change((now) => ({ ...now, ...changes }))

const changeScreenshots = (edit: (screenshots: Draft['screenshots']) => Draft['screenshots']) =>
  feedbackDraft.change((now) => ({ ...now, screenshots: edit(now.screenshots ?? []) }))

const removeScreenshot = (id: string) => changeScreenshots((now) => now.filter((each) => each.id !== id))

export function useFeedbackForm() {
  const draft: Draft = { ...EMPTY, ...feedbackDraft.useEntered() }
  const { isSending, isAdding } = useFeedbackRequests()
  const { run } = useBusy()
  const { uploadImage } = useMediaUpload()
  const appVersion = useAppVersion()

  const addScreenshots = async (picked: File[]) => {
    if (!picked.length) return
    const free = MAX_SCREENSHOTS - draft.screenshots.length
    if (free <= 0) {
      toast.error(`最多上传 ${MAX_SCREENSHOTS} 张截图`)
      return
    }
    useFeedbackRequests.setState({ isAdding: true })
    for (const file of picked.slice(0, free))
      try {
        const { id, url } = await uploadImage(file)
        changeScreenshots((now) => [...now, { id, url }])
      } catch (failure) {
        appLogger.error('[Feedback] 截图上传失败', { error: failureText(failure) })
        toast.error('图片上传失败，请重试')
      }
    useFeedbackRequests.setState({ isAdding: false })
  }

  const send = async () => {
    const content = draft.content.trim()
    const contact = draft.contact.trim()
    if (content.length < MIN_LENGTH) return void toast.error(`反馈内容至少 ${MIN_LENGTH} 个字符`)
    if (content.length > MAX_LENGTH) return void toast.error(`反馈内容不能超过 ${MAX_LENGTH} 个字符`)
    // Read from the store, because the page may have been closed and opened again since the first click.
    if (useFeedbackRequests.getState().isSending) return
    useFeedbackRequests.setState({ isSending: true })
    const deviceId = keyValueStore.read('deviceId')
    await run(async () => {
      try {
        await feedbackApi.send({
          type: draft.type,
          content,
          ...(contact && { contact }),
          imageFileIds: draft.screenshots.map(({ id }) => id),
          appVersion,
          platform: getPlatformName(),
          ...(deviceId && { deviceId }),
        })
      } catch (failure) {
        toast.error(outcomeText(failure, '提交失败，请稍后重试'))
        throw failure
      }
      toast.success('反馈已提交，感谢你的支持！')
      feedbackDraft.clear()
    })
    useFeedbackRequests.setState({ isSending: false })
  }
  return { draft, change, isAdding, addScreenshots, removeScreenshot, isSending, send }
}
