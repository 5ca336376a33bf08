import { ArrowUp, Maximize2 } from 'lucide-react'
import { Suspense, useState } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { useComposer } from '../ComposerContext'
import { useKeyboardInset } from '../useKeyboardInset'
import { richText } from './richTextArea'

interface BigEditorProps {
  /**
   * Whether the text is long enough to show the button that opens the editor. An open editor stays open when the text
   * gets shorter.
   */
  isOffered: boolean
  placeholder: string
}

/** A large editor for long messages. It changes the text of the composer directly. */
export function BigEditor({ isOffered, placeholder }: BigEditorProps) {
  const { text, setText, attachments, isBusy, send } = useComposer()
  const [isOpen, setIsOpen] = useState(false)
  const keyboardInset = useKeyboardInset()
  const { addLateText } = useStableHandlers({
    addLateText: (join: (now: string) => string) => setText(join(text)),
  })
  const attach = (photos: File[]) => {
    if (!attachments) return
    attachments.addPicked(photos)
    // On phones, the editor covers the attachments, so the user wouldn't see where the pictures are.
    earlyToast.success('图片已加到附件，随消息一起发送')
  }
  const close = () => setIsOpen(false)
  const { Area } = richText
  if (!Area) return null
  return (
    <>
      {isOffered && (
        <button
          type="button"
          title="放大编辑（富文本）"
          aria-label="放大编辑（富文本）"
          onClick={() => setIsOpen(true)}
          className={cn(
            TOUCH_AREA,
            'ui-control absolute top-1.5 right-1.5 grid size-9 place-items-center rounded-full text-muted-foreground hover:bg-fill',
          )}
        >
          <Maximize2 size={16} aria-hidden />
        </button>
      )}
      <BottomSheet
        open={isOpen}
        onClose={close}
        title="编辑消息"
        className="pb-safe-bottom not-data-[sheet-presentation=drawer]:h-[80dvh]"
        contentClassName="flex flex-col overflow-hidden px-0 pb-0"
        headerActions={
          <Button variant="ghost" size="sm" onClick={close}>
            完成
          </Button>
        }
      >
        <Suspense>
          {/* In some browsers the keyboard covers the page, so the editor ends above the keyboard. */}
          <div className="flex min-h-0 flex-1 flex-col" style={{ paddingBottom: keyboardInset }}>
            <Area text={text} placeholder={placeholder} onChange={setText} onLateText={addLateText} onPhotos={attach} />
            <p className="flex justify-end px-5 pt-2 pb-2.5">
              <Button
                size="icon"
                data-testid="rich-editor-send-button"
                title="发送"
                aria-label="发送"
                disabled={!send || isBusy || !text.trim()}
                onClick={() => {
                  close()
                  send?.()
                }}
              >
                <ArrowUp size={20} aria-hidden />
              </Button>
            </p>
          </div>
        </Suspense>
      </BottomSheet>
    </>
  )
}
