/*
 * Connects an editor object, which manages its own DOM, to React props. The editor is created once
 * and mounted into the paper element; changes then flow out through onChange, and a new text prop
 * flows in through show. The toolbar works on the same editor object.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { RichTextAreaProps } from '@/chat/screen/composer/editor/richTextArea'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { DiaryTextEditor } from '@/records/diary/writing/text/DiaryTextEditor'
import { DiaryToolbar } from '@/records/diary/writing/text/DiaryToolbar'
import '@/records/diary/writing/text/diaryText.css'

/** A large text field for long chat messages. It uses the editor of the diary. */
export function MessageTextArea({ text, placeholder, onChange, onLateText, onPhotos }: RichTextAreaProps) {
  const paper = useRef<HTMLDivElement>(null)
  // The initializer function keeps one editor for the component's whole life, instead of creating
  // another at each render.
  const [editor] = useState(() => new DiaryTextEditor())
  // The editor is mounted once but must call the current onChange, not the one from the first
  // render. The same goes for onPhotos.
  const report = useEffectEvent(onChange)
  const takePhotos = useEffectEvent(onPhotos)
  const mount = useEffectEvent(() => {
    const unmount = editor.mount(paper.current!, {
      text,
      hint: placeholder,
      onChange: (next) => report(next),
      onLateText,
      onOpenPicture: (url) => useImageViewerStore.getState().open({ url, index: 0 }),
      onPhotos: (files) => takePhotos(files),
    })
    // The lookup has to follow mount, as the paper element is empty before.
    const field = paper.current!.querySelector<HTMLElement>('[contenteditable]')
    field?.setAttribute('aria-label', '消息正文')
    field?.focus()
    return unmount
  })
  useEffect(() => mount(), [])
  // Declared after the mounting effect, so the editor is already in place when this first runs.
  useEffect(() => editor.show(text), [editor, text])
  return (
    // Without gaps between its buttons, the toolbar also fits into the panel of a wide window.
    <div className="flex min-h-0 flex-1 flex-col [&_[role=toolbar]>div]:gap-0">
      <div ref={paper} className="diary-paper min-h-0 flex-1 [&_.cm-scroller]:font-sans!" />
      <DiaryToolbar editor={editor} />
    </div>
  )
}
