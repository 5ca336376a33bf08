import type { ComponentType } from 'react'

export interface RichTextAreaProps {
  /** Markdown. */
  text: string
  placeholder: string
  onChange: (text: string) => void
  /** Spoken words were heard after the editor had closed: `join` adds them to what is written now. */
  onLateText: (join: (now: string) => string) => void
}

/** The editor in which texts look as they will be read. It comes from the diary. */
export const richText: { Area?: ComponentType<RichTextAreaProps> } = {}
