/**
 * Explains why a model hasn't answered. The error message of the service itself is never shown or logged, because it
 * may contain the key or parts of the chat.
 */
import { APICallError, NoOutputGeneratedError, RetryError } from 'ai'
import { serviceErrorMessage } from '../services/Service.ts'

const BROKEN = '模型说到一半断开了'

/** Explanations for the user, chosen by a word in the error message of the service. */
const MESSAGES_BY_REASON: [RegExp, string][] = [
  [/\bcontext (?:length|size|window)\b/i, '模型一次读不下这么多，请把它的上下文长度调大'],
  // The service refuses every question as long as the sentence that it has rejected is among the latest messages.
  [/\b(?:inappropriate|sensitive|risk)\b|敏感/i, '模型服务不肯读最近说的一句话，删掉那句再试'],
  [/\btools?\b/i, '这个模型不会用工具，换一个会用的才能帮你做事'],
  [/\bimage|multimodal/i, '这个模型看不了图片，请去掉服务器设置里的 MODEL_SEES'],
]

export const CUT_OFF = new DOMException('', 'CutOff')
const HELD_BACK = new DOMException('', 'HeldBack')
/** The finish reasons that mean that a text is incomplete. */
export const INCOMPLETE: Partial<Record<string, DOMException>> = { length: CUT_OFF, 'content-filter': HELD_BACK }
export const NO_TEXT = new NoOutputGeneratedError()

const MESSAGES_BY_NAME: Partial<Record<string, string>> = {
  [CUT_OFF.name]: '模型写到一半，篇幅用完了，分几次来写试试',
  [HELD_BACK.name]: '模型服务没有让它说完，换个说法再试试',
  TimeoutError: '模型很久没有出声，先不等了',
  [NO_TEXT.name]: '模型什么也没说，换个说法再试试',
}

/** `said` is for the user, `cause` for the log. */
export function explainModelError(failure: unknown): { said: string; cause: string } {
  const error = RetryError.isInstance(failure) ? failure.lastError : failure
  if (!APICallError.isInstance(error)) {
    const { name = 'error' } = (error ?? {}) as { name?: string }
    return { said: MESSAGES_BY_NAME[name] ?? BROKEN, cause: name }
  }
  const { statusCode: status, message } = error
  const cause = status ? String(status) : 'no connection'
  // With status 200, the connection broke while the answer was arriving.
  if (status === 200) return { said: BROKEN, cause }
  const [, reason] = (status && MESSAGES_BY_REASON.find(([word]) => word.test(message))) || []
  return { said: reason ?? serviceErrorMessage('模型服务', status), cause }
}
