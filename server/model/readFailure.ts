/** Why a model hasn't answered. What the service itself says of it is told nowhere: it may repeat the key or the chat. */
import { APICallError, NoOutputGeneratedError, RetryError } from 'ai'

const BROKEN = '模型说到一半断开了'
const OF_STATUS: Partial<Record<number, string>> = {
  // It had begun to answer.
  200: BROKEN,
  401: '模型服务不认这把密钥，请检查服务器的设置',
  402: '模型服务的余额不够了',
  403: '模型服务不让用这个模型，请检查服务器的设置',
  404: '模型服务里没有这个模型，请检查服务器的设置',
  429: '模型服务忙不过来，过一会儿再试',
}

/** By a word that the service's own reason has. */
const OF_REASON: [RegExp, string][] = [
  [/\btools?\b/i, '这个模型不会用工具，换一个会用的才能帮你做事'],
  [/\bimage|multimodal/i, '这个模型看不了图片，请去掉服务器设置里的 MODEL_SEES'],
]

export const CUT_OFF = new DOMException('', 'CutOff')

const OF_NAME: Partial<Record<string, string>> = {
  [CUT_OFF.name]: '模型写到一半，篇幅用完了，分几次来写试试',
  TimeoutError: '模型很久没有出声，先不等了',
  [new NoOutputGeneratedError().name]: '模型什么也没说，换个说法再试试',
}

/** In words for the user, and in one for the log. */
export function readFailure(failure: unknown): { said: string; cause: string } {
  const error = RetryError.isInstance(failure) ? failure.lastError : failure
  if (!APICallError.isInstance(error)) {
    const { name = 'error' } = (error ?? {}) as { name?: string }
    return { said: OF_NAME[name] ?? BROKEN, cause: name }
  }
  const { statusCode: status, message } = error
  if (!status) return { said: '连不上模型服务，看看它开着没有', cause: 'no connection' }
  const [, reason] = OF_REASON.find(([word]) => word.test(message)) ?? []
  return { said: reason ?? OF_STATUS[status] ?? '模型服务出了差错，过一会儿再试', cause: String(status) }
}
