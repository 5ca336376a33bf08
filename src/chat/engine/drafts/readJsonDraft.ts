import { readChatDraft } from './chatDrafts'

/** Reads a draft that was stored as JSON. Returns undefined if there is none. */
export function readJsonDraft<Value>(scope: string): Value | undefined {
  const draft = readChatDraft(scope)
  try {
    return draft ? (JSON.parse(draft.text) as Value) : undefined
  } catch {
    // After a browser crash, two drafts may have been joined. The result isn't valid JSON.
    return undefined
  }
}
