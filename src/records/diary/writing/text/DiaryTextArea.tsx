import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { DiaryTextEditor } from './DiaryTextEditor'
import { DiaryToolbar } from './DiaryToolbar'
import './diaryText.css'

interface DiaryTextAreaProps {
  text: string
  takesFocus?: boolean
  onChange: (text: string) => void
  onLateText: (join: (now: string) => string) => void
  onPhotos: (files: File[]) => void
  /** Shown above the text. */
  children: ReactNode
}

const openPicture = (url: string) => useImageViewerStore.getState().open({ url, index: 0 })

/** The text editor of a diary, with its toolbar below. Only the text scrolls, unless the window has too little height. */
export function DiaryTextArea({ text, takesFocus, onChange, onLateText, onPhotos, children }: DiaryTextAreaProps) {
  const paper = useRef<HTMLDivElement>(null)
  const [editor] = useState(() => new DiaryTextEditor())
  const report = useEffectEvent(onChange)
  const takePhotos = useEffectEvent(onPhotos)
  const mount = useEffectEvent(() =>
    editor.mount(paper.current!, {
      text,
      takesFocus,
      hint: '写下今天的日记...',
      onChange: (next) => report(next),
      onLateText,
      onOpenPicture: openPicture,
      onPhotos: (files) => takePhotos(files),
    }),
  )
  useEffect(() => mount(), [])
  useEffect(() => editor.show(text), [editor, text])
  return (
    <>
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
        {children}
        <div ref={paper} className="diary-paper min-h-36 flex-1" />
      </div>
      <DiaryToolbar editor={editor} />
    </>
  )
}
