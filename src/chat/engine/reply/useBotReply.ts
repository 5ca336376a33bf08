import { useEffect, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { AiApi } from '@/services/AiApi'
import type { ChatContext, ChatMessage, ReplyMessage } from '../types'
import { createReplyEffects } from './replyEffects'
import { ReplyRun, type ReplyCallbacks, type ReplyOptions } from './ReplyRun'
import { useReplySuggestionsSetting } from './replySuggestions'
import { ReplyThrottle } from './ReplyThrottle'
import type { WholeReply } from './wholeReply'

/** Requests the assistant's replies in one chat view, one at a time. */
export function useBotReply({ sessionId, ...callbacks }: { sessionId?: string } & ReplyCallbacks) {
  const { visible } = usePageActivity()
  const [reply, setReply] = useState<ReplyMessage | null>(null)
  const [card, setCard] = useState<ChatMessage | null>(null)
  const [isLoading, setIsLoading] = useState(false)
  const latest = useRef(callbacks)
  const run = useRef<ReplyRun | null>(null)
  const [throttle] = useState(() => new ReplyThrottle())

  useEffect(() => {
    latest.current = callbacks
  })
  useEffect(
    () =>
      throttle.connect((next) => {
        setReply(next)
        latest.current.onReplyUpdate(next)
      }),
    [throttle],
  )
  useEffect(() => throttle.setVisible(visible), [throttle, visible])
  useEffect(() => () => throttle.cancel(), [throttle])

  const startReply = async (content: string, context?: ChatContext, options: ReplyOptions = {}) => {
    setCard(null)
    setIsLoading(true)
    const current = new ReplyRun(
      throttle,
      AiApi,
      () => ({
        ...latest.current,
        onCardCreated: (message) => {
          setCard(message)
          latest.current.onCardCreated?.(message)
        },
      }),
      createReplyEffects(),
    )
    run.current = current
    try {
      return await current.run(content, sessionId, withSuggestions(sessionId, context), options)
    } finally {
      if (run.current === current) setIsLoading(false)
    }
  }

  return {
    reply,
    card,
    isLoading,
    startReply,
    abort: () => {
      run.current?.stop()
      setIsLoading(false)
    },
    /** Stops the reply and removes it from the list. */
    takeBack: () => {
      run.current?.stop()
      throttle.set(null)
      setIsLoading(false)
    },
    endWith: (whole: WholeReply | undefined) => run.current?.endWith(whole),
    reset: () => {
      setReply(null)
      setCard(null)
      setIsLoading(false)
    },
  }
}

/** Asks the server for suggested follow-up messages, which only the main chat shows. */
function withSuggestions(sessionId: string | undefined, context: ChatContext | undefined): ChatContext | undefined {
  const isGeneral = !context || context.type === 'assistant' || context.type === 'general'
  const isMainChat = !sessionId || sessionId === 'chat'
  if (!useReplySuggestionsSetting.getState().enabled || !isMainChat || !isGeneral) return context
  return { ...(context ?? { type: 'general' }), replySuggestions: true }
}
