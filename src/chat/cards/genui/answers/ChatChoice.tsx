import { useRef, useState } from 'react'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { MessageCardShell } from '../../MessageCardShell'
import { useIsNewestQuestion } from '../../useIsNewestQuestion'
import { useUiBlockId } from '../block/uiBlockId'
import { ChatChoiceProps } from '../catalog/chatPropsSchemas'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { useChoiceAnswerHandler } from '../choiceAnswer'

/** A question that is answered with one tap: the chosen option is sent as a message of the user. */
export function ChatChoice({ props }: UiElement<'ChatChoice'>) {
  const sendAnswer = useChoiceAnswerHandler()
  const blockId = useUiBlockId()
  const stored = useUiBlockStore(({ answers }) => (blockId === null ? undefined : answers[blockId]))
  const [sent, setSent] = useState<string>()
  const [sending, setSending] = useState<string>()
  const isSending = useRef(false)
  const { questionRef, isNewest } = useIsNewestQuestion()
  const { success, data } = ChatChoiceProps.safeParse(props)
  if (!success) return null

  const chosen = stored ?? data.answered ?? sent
  const choose = async (option: string) => {
    if (!sendAnswer || isSending.current) return
    isSending.current = true
    setSending(option)
    // Errors are ignored here, because `sendAnswer` shows them itself.
    const wasSent = await sendAnswer(option).catch(() => false)
    setSending(undefined)
    if (wasSent) {
      if (blockId !== null) useUiBlockStore.getState().answer(blockId, option)
      setSent(option)
    } else isSending.current = false
  }
  const labelOf = (option: string) =>
    option === chosen ? `已发送：${option}` : option === sending ? '发送中…' : option

  return (
    <MessageCardShell inChat className="flex flex-col gap-2.5">
      <div>
        <p className="font-semibold">{data.question}</p>
        {data.detail && <p className="text-xs whitespace-pre-line text-muted-foreground">{data.detail}</p>}
      </div>
      <div ref={chosen === undefined ? questionRef : undefined} className="flex flex-col gap-2">
        {data.options.map((option, at) => (
          <Button
            key={option}
            variant={at > 0 ? 'outline' : isNewest ? 'default' : 'secondary'}
            disabled={!sendAnswer || sending !== undefined || chosen !== undefined}
            aria-pressed={option === chosen}
            className={cn(
              'h-auto min-h-touch w-full shrink py-2 whitespace-normal wrap-anywhere',
              // Once the user has answered, only the chosen option is coloured.
              chosen !== undefined && 'border-transparent bg-fill text-muted-foreground',
              option === chosen && 'bg-primary-soft text-primary opacity-100',
            )}
            onClick={() => void choose(option)}
          >
            {labelOf(option)}
          </Button>
        ))}
      </div>
    </MessageCardShell>
  )
}
