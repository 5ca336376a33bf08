import { useEffect, useState, type ReactNode } from 'react'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { RenderErrorCatcher } from '@/shell/errors/RenderErrorCatcher'

/**
 * Limits an error during rendering to the row of its message. Otherwise a faulty stored message would break the whole
 * chat at every start.
 */
export const MessageErrorBoundary = ({ message, children }: { message: ChatMessage; children: ReactNode }) => (
  <RenderErrorCatcher
    onCatch={(error) => appLogger.error('[Chat] 消息渲染失败', { messageId: message.id, error: String(error) })}
    fallback={({ reset }) => <BrokenMessage message={message} reset={reset} />}
  >
    {children}
  </RenderErrorCatcher>
)

function BrokenMessage({ message, reset }: { message: ChatMessage; reset: () => void }) {
  const [failed] = useState(message)
  // Tries again with a newer copy of the message, which may render without an error.
  useEffect(() => {
    if (message !== failed) reset()
  }, [message, failed, reset])
  return (
    <p data-message-id={message.id} className="py-2 text-center text-xs text-muted-foreground">
      这条消息暂时无法显示
    </p>
  )
}
