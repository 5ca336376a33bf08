import { ArrowUp } from 'lucide-react'
import { useState } from 'react'
import { wordsOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { Button } from '@/ui/form/Button'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface MessageEditSheetProps {
  message: ChatMessage
  onSave?: (id: string, text: string) => void | Promise<void>
  onClose: () => void
}

/** Puts a message right where nobody has answered it. What could not be saved stays written. */
export function MessageEditSheet({ message, onSave, onClose }: MessageEditSheetProps) {
  const [text, setText] = useState(() => wordsOf(message))
  const [isSaving, setIsSaving] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  const words = text.trim()
  const save = async () => {
    if (!words || isSaving) return
    setIsSaving(true)
    setHasFailed(false)
    try {
      await onSave?.(message.id, words)
      onClose()
    } catch (failure) {
      appLogger.error('[Chat] Failed to save edit', { messageId: message.id, error: failureText(failure) })
      setHasFailed(true)
      setIsSaving(false)
    }
  }
  return (
    <BottomSheet open onClose={onClose} title="修改">
      <div className="flex items-end gap-2">
        <Textarea
          rows={1}
          autoFocus
          aria-label="修改"
          placeholder="输入内容..."
          value={text}
          onChange={({ target }) => setText(target.value)}
          onFocus={({ currentTarget }) => currentTarget.setSelectionRange(text.length, text.length)}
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
          busy={isSaving}
          disabled={!words}
          onClick={() => void save()}
        >
          <ArrowUp size={20} aria-hidden />
        </Button>
      </div>
      {hasFailed && (
        <p role="alert" className="mt-2 text-xs text-destructive">
          保存失败，请重试
        </p>
      )}
    </BottomSheet>
  )
}
