import { ClipboardPaste, X } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useClipboardPasteEnabled } from '@/core/device/clipboardPaste'
import { isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { useComposer } from '../ComposerContext'
import { markClipboardHandled, takeClipboardOffer } from './clipboardOffer'

/** On phones, the clipboard can't be read until a moment after the app has come to the foreground. */
const ARRIVAL_MS = 300

/** Offers to paste a text that was copied elsewhere, until the user types something. Only if the setting is on. */
export function ClipboardOffer() {
  const { text, setText, focus } = useComposer()
  const { visible } = usePageActivity()
  const isOn = useClipboardPasteEnabled() && visible
  const [offer, setOffer] = useState<string | null>(null)
  if (offer && (text.trim() || !isOn)) setOffer(null)

  const look = useEffectEvent(async () => {
    // Browsers let only a focused window read the clipboard.
    if (text.trim() || !document.hasFocus()) return
    const found = await takeClipboardOffer()
    // If there is no new text, the current offer stays.
    if (found) setOffer(found)
  })
  useEffect(() => {
    if (!isOn) return
    const timer = setTimeout(() => void look(), isNativeApp() ? ARRIVAL_MS : 0)
    const onFocus = () => void look()
    window.addEventListener('focus', onFocus)
    return () => {
      clearTimeout(timer)
      window.removeEventListener('focus', onFocus)
    }
  }, [isOn])

  if (!offer || !isOn || text.trim()) return null
  const answer = () => {
    markClipboardHandled(offer)
    setOffer(null)
  }
  return (
    <div
      data-testid="clipboard-paste-suggestion"
      data-surface="raised"
      className="mb-2 rounded-card py-1.5 pr-1.5 pl-3 text-sm"
    >
      <p className="flex items-center gap-1 text-xs text-muted-foreground">
        <ClipboardPaste size={12} aria-hidden className="shrink-0" />
        <span className="min-w-0 flex-1">剪贴板里有内容，可一键粘贴</span>
        <Button variant="ghost" size="icon-sm" aria-label="忽略剪贴板内容" title="忽略剪贴板内容" onClick={answer}>
          <X size={16} aria-hidden />
        </Button>
      </p>
      <div className="flex items-center gap-3">
        <p className="line-clamp-2 min-w-0 flex-1 wrap-anywhere">{offer}</p>
        <Button
          variant="secondary"
          size="sm"
          title="粘贴到输入框"
          onClick={() => {
            answer()
            setText(offer)
            focus()
          }}
        >
          粘贴
        </Button>
      </div>
    </div>
  )
}
