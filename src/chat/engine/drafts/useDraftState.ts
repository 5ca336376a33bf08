import { useState } from 'react'
import { saveChatDraft } from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

/**
 * Like `useState`, but the value is also stored on the device as a chat draft. The same user finds it again after leaving
 * or reloading the page. The draft is deleted when the value is set to `empty`, which must be a constant.
 *
 * The value is also stored if it is set after the user has left, for example when a response arrives late.
 */
export function useDraftState<Value>(scope: string, empty: Value): [Value, (value: Value) => void] {
  const [value, setValue] = useState<Value>(() => readJsonDraft<Value>(scope) ?? empty)
  const change = (next: Value) => {
    setValue(next)
    saveChatDraft(scope, next === empty ? '' : JSON.stringify(next))
  }
  return [value, change]
}
