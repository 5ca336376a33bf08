import type { ComponentType } from 'react'

export interface RichTextAreaProps {
  /** Markdown. */
  text: string
  placeholder: string
  onChange: (text: string) => void
  /** Called when dictated text arrives after the editor was closed: `join` adds it to the current text. */
  onLateText: (join: (now: string) => string) => void
  /** Called with pictures that were pasted or dropped. The text can't contain them. */
  onPhotos: (files: File[]) => void
}

/** The editor that shows markdown formatted. The bindings set it, because the chat can't import the diary. */
export const richText: { Area?: ComponentType<RichTextAreaProps> } = {}
