import { useEffect, useState } from 'react'
import { READ_ALOUD_SUMMARY } from '@/chat/readAloud/ReadAloudBar'
import { ReadAloudReader } from '@/chat/readAloud/ReadAloudReader'
import {
  closeReadAloudTextSheet,
  forgetReadAloudTextSheet,
  useReadAloudTextSheetStore,
} from '@/chat/readAloud/readAloudTextSheetStore'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ReadAloudComposer } from './ReadAloudComposer'

/** The full text that is being read aloud, with a composer to ask about it. */
export function ReadAloudTextSheet() {
  const { open, messageId, text, trigger } = useReadAloudTextSheetStore()
  useEffect(() => {
    if (open || !trigger) return
    // Returns the focus to the button that opened the sheet. When the voice starts, the read-aloud bar replaces this
    // button with another one, which then gets the focus. The hidden buttons of background pages are skipped.
    const buttons = [trigger, ...document.querySelectorAll<HTMLElement>(READ_ALOUD_SUMMARY)]
    buttons.find((button) => button.getClientRects().length)?.focus({ preventScroll: true })
    forgetReadAloudTextSheet()
  }, [open, trigger])
  return (
    <BottomSheet
      open={open}
      onClose={closeReadAloudTextSheet}
      ariaLabel="朗读内容"
      className="data-[sheet-presentation=bottom]:h-[90dvh] data-[sheet-presentation=bottom]:max-h-none"
      contentClassName="flex flex-col overflow-hidden p-0"
    >
      <header className="flex shrink-0 items-center gap-3 border-b border-border py-2 pr-2 pl-5">
        <div className="min-w-0 flex-1">
          <h2 className="truncate text-lg font-semibold">朗读内容</h2>
          <p className="truncate text-xs text-muted-foreground">点段落从那里重听，也可以直接和管家聊聊</p>
        </div>
        <button
          type="button"
          data-bottom-sheet-close
          className="min-h-touch shrink-0 rounded-inner px-2 text-sm text-primary hover:bg-fill"
        >
          关闭
        </button>
      </header>
      <Body key={`${messageId}:${text.length}`} messageId={messageId} text={text} />
    </BottomSheet>
  )
}

function Body({ messageId, text }: { messageId: string; text: string }) {
  const [body, setBody] = useState<HTMLElement | null>(null)
  const bottomInset = useDockHeight(body)
  return (
    // `translate-z-0` makes the composer dock to the lower edge of this box instead of the window's.
    <div ref={setBody} className="relative flex min-h-0 flex-1 translate-z-0 flex-col bg-background">
      <ReadAloudReader messageId={messageId} text={text} bottomInset={bottomInset} />
      <ReadAloudComposer text={text} onSent={closeReadAloudTextSheet} />
    </div>
  )
}

/** How much of the text the composer covers. Includes the margin that lifts it above a soft keyboard. */
function useDockHeight(body: HTMLElement | null): number {
  const [height, setHeight] = useState(0)
  useEffect(() => {
    const dock = body?.querySelector<HTMLElement>('[data-chat-dock]')
    if (!dock) return
    const measure = () =>
      setHeight(Math.ceil(dock.getBoundingClientRect().height + (parseFloat(getComputedStyle(dock).marginBottom) || 0)))
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(dock)
    const styles = new MutationObserver(measure)
    styles.observe(dock, { attributeFilter: ['style'] })
    window.addEventListener('resize', measure)
    return () => {
      sizes.disconnect()
      styles.disconnect()
      window.removeEventListener('resize', measure)
    }
  }, [body])
  return height
}
