import { LoaderCircle } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { ChatCard } from '@/chat/cards/ChatCard'
import { ASSISTANT_BUBBLE_CLASS, BUBBLE_CLASS, USER_BUBBLE_CLASS } from '@/chat/cards/content/MessageBubble'
import { AssistantProposalApproval } from '@/chat/cards/genui/approval/AssistantProposalApproval'
import { advanceFades, NO_FADES } from '@/markdown/streamFades'
import { StreamFadeText } from '@/markdown/StreamFadeText'
import type { CallTurn } from '@/services/AiApi'
import { cn } from '@/ui/cn'
import { useCall, type CallToolItem } from '../call/CallStore'

interface CallTranscriptOverlayProps {
  isShown: boolean
  /** Tells whether the user has scrolled up from the newest text. */
  onReadBack: (isReadingBack: boolean) => void
}

/**
 * Shows what was said in the call, and what the assistant has done. If the text is hidden, only operations that wait
 * for the user's approval are shown.
 */
export function CallTranscriptOverlay({ isShown, onReadBack }: CallTranscriptOverlayProps) {
  const transcript = useCall((state) => state.transcript)
  const userAsr = useCall((state) => state.userAsr)
  const assistantText = useCall((state) => state.assistantText)
  const toolItems = useCall((state) => state.toolItems)
  const scroller = useRef<HTMLDivElement>(null)
  const isReadingBack = useRef(false)
  const steps = isShown ? toolItems : toolItems.filter(({ approvalId }) => approvalId)
  const isEmptied = !isShown && !steps.length
  const questionCount = toolItems.filter(({ approvalId }) => approvalId).length
  // If the assistant asks for another approval, the list scrolls to it, even if the user is reading earlier text.
  useEffect(() => {
    isReadingBack.current = false
  }, [isShown, questionCount])
  // New text doesn't scroll the list while the user is reading earlier text.
  useEffect(() => {
    if (scroller.current && !isReadingBack.current) showNewest(scroller.current)
  }, [transcript, userAsr, assistantText, toolItems, isShown])
  useEffect(() => {
    const { current } = scroller
    if (!current) return undefined
    // Cards load late and change their height, so the list has to be scrolled to its end again.
    const observer = new ResizeObserver(() => {
      if (!isReadingBack.current) showNewest(current)
    })
    observer.observe(current.firstElementChild!)
    return () => observer.disconnect()
  }, [isEmptied])

  if (isEmptied) return null
  const live = isShown ? [userAsr, assistantText] : []
  const isEmpty = !steps.length && !transcript.length && !live.some((text) => text.trim())
  return (
    <div
      ref={scroller}
      onScroll={({ currentTarget: { scrollHeight, clientHeight, scrollTop } }) => {
        isReadingBack.current = scrollHeight - clientHeight - scrollTop > 24
        onReadBack(isReadingBack.current)
      }}
      className="call-words"
    >
      <div className="mx-auto flex min-h-full max-w-[38rem] flex-col justify-end gap-3 px-gutter pb-2">
        {isEmpty && <p className="pb-8 text-center text-sm text-muted-foreground">暂无对话内容</p>}
        {isShown &&
          transcript.map(({ role, content }, at) => (
            <CallBubble key={at} role={role}>
              {content}
            </CallBubble>
          ))}
        {steps.map((step) => (
          <CallToolStepRow key={step.callId} step={step} />
        ))}
        {isShown && userAsr.trim() && <CallBubble role="user">{userAsr}</CallBubble>}
        {isShown && assistantText.trim() && (
          <CallBubble role="assistant">
            <GrowingText text={assistantText} />
          </CallBubble>
        )}
      </div>
    </div>
  )
}

/** Scrolls to the end. The fade at the top never covers the last card, because the card may ask the user a question. */
function showNewest(scroller: HTMLElement): void {
  scroller.scrollTop = scroller.scrollHeight
  const card = Array.from(scroller.querySelectorAll<HTMLElement>('[data-call-card]')).at(-1)
  scroller.style.setProperty('--card-top', card ? `${card.offsetTop - scroller.scrollTop}px` : '100vh')
}

const CallBubble = ({ role, children }: { role: CallTurn['role']; children: ReactNode }) => (
  <p
    className={cn(
      BUBBLE_CLASS,
      role === 'user' ? cn(USER_BUBBLE_CLASS, 'self-end') : ASSISTANT_BUBBLE_CLASS,
      'max-w-[85%] text-pretty wrap-anywhere whitespace-pre-wrap',
    )}
  >
    {children}
  </p>
)

/** Fades in only the text that was added. */
function GrowingText({ text }: { text: string }) {
  const [memory, setMemory] = useState(NO_FADES)
  const next = memory.text === text ? memory : advanceFades(memory, text)
  if (next !== memory) setMemory(next)
  return <StreamFadeText text={text} fades={next.fades} />
}

function CallToolStepRow({ step: { phase, card, approvalId } }: { step: CallToolItem }) {
  if (phase === 'running')
    return (
      <p role="status" className="flex items-center gap-2 p-1 text-sm text-muted-foreground">
        <LoaderCircle size={16} aria-hidden className="animate-spin" />
        正在为你安排…
      </p>
    )
  if (phase === 'error') return <p className="p-1 text-sm text-muted-foreground">任务执行失败了，请稍后再试。</p>
  if (!approvalId && !card) return null
  return (
    <div data-call-card className="w-[92%] shrink-0">
      {approvalId ? <AssistantProposalApproval proposalId={approvalId} /> : <ChatCard card={card!} inChat />}
    </div>
  )
}
