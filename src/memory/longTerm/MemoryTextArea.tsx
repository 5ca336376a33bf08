import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { DiaryTextEditor } from '@/records/diary/writing/text/DiaryTextEditor'
import { DiaryToolbar } from '@/records/diary/writing/text/DiaryToolbar'
import '@/records/diary/writing/text/diaryText.css'
import './memoryText.css'

interface MemoryTextAreaProps {
  text: string
  onChange: (text: string) => void
}

/** The text editor of the diary, smaller and in the font of the app. */
export function MemoryTextArea({ text, onChange }: MemoryTextAreaProps) {
  const paper = useRef<HTMLDivElement>(null)
  const [editor] = useState(() => new DiaryTextEditor())
  const report = useEffectEvent(onChange)
  const mount = useEffectEvent(() =>
    editor.mount(paper.current!, {
      text,
      hint: '写下要小汐记住的事…',
      label: '要小汐记住什么',
      onChange: (next) => {
        report(next)
        // The sheet listens to this event: once the user has typed, a swipe down in the text no longer closes it.
        // The editor itself doesn't always fire it, for example for pasted text.
        paper.current?.dispatchEvent(new Event('input', { bubbles: true }))
      },
      onOpenPicture: (url) => useImageViewerStore.getState().open({ url, index: 0 }),
      // A memory has no photos, so pasted ones are ignored.
      onPhotos: () => undefined,
    }),
  )
  useEffect(() => mount(), [])
  return (
    <div className="memory-text">
      <DiaryToolbar editor={editor} />
      <div ref={paper} data-slot="textarea" className="diary-paper" />
    </div>
  )
}
