import { useEffect, useEffectEvent, useImperativeHandle, type Ref } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useComposer } from '@/chat/screen/composer/ComposerContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { withoutQuery } from './noteLinks'
import { useSharedNotes } from './useSharedNotes'

export interface NotesComposerHandle {
  /** Adds the beginning of a jotting to what is written, and lets the user go on. */
  insertPrompt: (prompt: string) => void
}

/** Lies within the composer, so that the page around it can write there. */
export function NotesComposerLink({ ref }: { ref: Ref<NotesComposerHandle> }) {
  const { text, setText, focus } = useComposer()
  useSharedNotes()
  useImperativeHandle(ref, () => ({
    insertPrompt: (prompt) => {
      setText(text.trim() ? `${text.trimEnd()}\n\n${prompt}` : prompt)
      focus()
    },
  }))

  // Other pages lead here to write: "/notes?seg=timeline&compose=1".
  const { visible } = usePageActivity()
  const query = useSearch()
  const isAsked = visible && new URLSearchParams(query).get('compose') === '1'
  const begin = useEffectEvent(() => {
    withoutQuery('compose')
    focus()
  })
  useEffect(() => {
    if (isAsked) begin()
  }, [isAsked])
  return null
}
