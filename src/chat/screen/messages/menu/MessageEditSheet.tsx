import { ArrowUp } from 'lucide-react'
import { useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { textOfMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { mergeTexts } from '@/core/text/mergeTexts'
import { MessageApi } from '@/services/MessageApi'
import { Button } from '@/ui/form/Button'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface MessageEditSheetProps {
  message: ChatMessage
  onSave?: (id: string, text: string) => void | Promise<void>
  onClose: () => void
}

/** Edits a jotting, or another message that gets no answer. If saving fails, the text stays in the sheet. */
export function MessageEditSheet({ message, onSave, onClose }: MessageEditSheetProps) {
  const [originalText] = useState(() => textOfMessage(message))
  const [text, setText] = useState(originalText)
  const { isBusy, run } = useFormDraft('message', message.id, { text }, (kept) => setText(kept.text))
  const [failed, setFailed] = useState('')
  const words = text.trim()
  const save = async () => {
    if (!words) return
    const hasWorked = await run(async () => {
      setFailed('')
      if (words === originalText.trim()) return
      try {
        await onSave?.(message.id, await mergeWithLatest(words))
      } catch (failure) {
        setFailed(outcomeText(failure, '保存失败，请重试'))
        throw failure
      }
    })
    if (hasWorked) onClose()
  }
  /** Merges the user's text with what another device has changed since this sheet was opened. */
  const mergeWithLatest = async (own: string) => {
    // `originalText` is empty if the sheet was opened before the speech was recognised. The user's text then replaces
    // the recognised one.
    if (!originalText) return own
    const latest = isClientOnlyMessageId(message.id)
      ? undefined
      : await MessageApi.getById(message.id).catch(() => undefined)
    return latest ? mergeTexts(originalText, textOfMessage(latest as unknown as ChatMessage), own) : own
  }
  return (
    <BottomSheet open onClose={onClose} isBusy={isBusy} title="修改">
      <div className="flex items-end gap-2">
        <Textarea
          rows={1}
          autoFocus
          aria-label="修改"
          placeholder="输入内容..."
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return
            event.preventDefault()
            void save()
          }}
          className="max-h-[40dvh] min-h-12 flex-1"
        />
        <Button
          size="icon"
          aria-label="保存"
          className="rounded-full"
          busy={isBusy}
          disabled={!words}
          onClick={() => void save()}
        >
          {!isBusy && <ArrowUp size={20} aria-hidden />}
        </Button>
      </div>
      {failed && (
        <p role="alert" className="pt-2 text-xs text-destructive">
          {failed}
        </p>
      )}
    </BottomSheet>
  )
}
