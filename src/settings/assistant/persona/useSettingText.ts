import { useEffect, useEffectEvent, useState, type ChangeEvent, type CompositionEvent } from 'react'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { changeSettings, sendAtEnd } from '../data/settingsEdits'

/** The delay after the last key before the text is saved, so that no half-typed text is sent. */
const SAVE_DELAY_MS = 600

/**
 * Returns the props of a text field for the assistant's settings. The text is saved shortly after the last key, and at
 * once when the user leaves the field or closes the page. `changesOf` returns the settings to save for a text.
 */
export function useSettingText(saved: string, changesOf: (text: string) => AssistantSettings) {
  // The text while the user edits it. If the field showed `saved`, a server response could replace the text and move
  // the cursor.
  const [draft, setDraft] = useState<string>()
  const [unsaved, setUnsaved] = useState<string>()
  const changes = unsaved === undefined ? {} : changesOf(unsaved)
  const save = () => {
    void changeSettings(changes)
    setUnsaved(undefined)
  }
  const saveNow = useEffectEvent(save)
  useEffect(() => {
    if (unsaved === undefined) return
    const timer = setTimeout(() => saveNow(), SAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [unsaved])
  const endPage = useEffectEvent(() => sendAtEnd(changes))
  useEffect(() => {
    const end = () => endPage()
    window.addEventListener('pagehide', end)
    return () => {
      window.removeEventListener('pagehide', end)
      saveNow()
    }
  }, [])
  return {
    autoComplete: 'off',
    value: draft ?? saved,
    onChange: ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
      setDraft(target.value)
      // While the user types a Chinese word, the field contains Latin letters that aren't part of the text.
      if (!(nativeEvent as InputEvent).isComposing) setUnsaved(target.value)
    },
    onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement>) => setUnsaved(currentTarget.value),
    onBlur: () => {
      save()
      setDraft(undefined)
    },
  }
}
