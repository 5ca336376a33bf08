export const STT_NO_SPEECH_TEXT = '未识别到语音内容'
export const STT_FAILED_TEXT = '识别失败'
/** Shown for a recording that waits on this device for the connection. */
export const VOICE_OFFLINE_QUEUED_TEXT = '已离线，联网后自动发送'

const NO_CONTENT = ['[无法识别]', STT_NO_SPEECH_TEXT, '无法识别']
const FAILURES = ['[语音识别失败]', '[音频下载失败]', '[语音识别服务未配置]', STT_FAILED_TEXT, '语音识别失败']
const PENDING = ['识别中...', '语音识别中...']

const isOneOf = (texts: string[]) => (text: string | null | undefined) => texts.includes(text?.trim() ?? '')

/** These functions recognise the texts that the server stores for a voice message without a transcript. */
export const isSttNoContentText = isOneOf(NO_CONTENT)
export const isSttFailureText = isOneOf(FAILURES)
export const isSttPendingText = isOneOf(PENDING)
export const isSttPlaceholderText = isOneOf([...FAILURES, ...NO_CONTENT])

/** True for every text that a voice message has instead of a transcript. */
export const isSttNotice = isOneOf([...PENDING, ...FAILURES, ...NO_CONTENT, VOICE_OFFLINE_QUEUED_TEXT])

interface SpeechResult {
  text?: string
  confidence?: number
}

export function classifySttResult({ text, confidence }: SpeechResult = {}): 'ok' | 'failed' | 'no_content' {
  if (isSttFailureText(text)) return 'failed'
  if (isSttNoContentText(text)) return 'no_content'
  if (text?.trim()) return 'ok'
  return confidence === 0 ? 'failed' : 'no_content'
}
