import { useEffect, useEffectEvent, useImperativeHandle, type Ref } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useComposer } from '@/chat/screen/composer/ComposerContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { removeQueryParams } from './noteLinks'
import { useSharedNotes } from './useSharedNotes'

export interface NotesComposerHandle {
  /** Appends `prompt` to the text in the composer and focuses the composer. */
  insertPrompt: (prompt: string) => void
}

/**
 * Lets the page insert text into the composer through `ref`. Renders nothing, but has to be a child of the composer to
 * use its context.
 */
export function NotesComposerLink({ ref }: { ref: Ref<NotesComposerHandle> }) {
  const { text, setText, focus } = useComposer()
  useSharedNotes()
  useImperativeHandle(ref, () => ({
    insertPrompt: (prompt) => {
      setText(text.trim() ? `${text.trimEnd()}\n\n${prompt}` : prompt)
      focus()
    },
  }))

  // Other pages link to "/notes?seg=timeline&compose=1" to start a new jotting.
  const { visible } = usePageActivity()
  const query = useSearch()
  const isAsked = visible && new URLSearchParams(query).get('compose') === '1'
  const begin = useEffectEvent(() => {
    removeQueryParams('compose')
    focus()
  })
  useEffect(() => {
    if (isAsked) begin()
  }, [isAsked])
  return null
}
