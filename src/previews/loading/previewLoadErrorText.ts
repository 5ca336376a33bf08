import { ApiError } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'

/**
 * The messages for the user. The first entry that fits the error is used. Files on the cloud PC have their own error
 * codes.
 */
const TEXTS: readonly (readonly [fits: (error: ApiError) => boolean, text: string])[] = [
  [({ status }) => status === 401 || status === 403, '登录已失效，请重新登录后再试'],
  [
    ({ status, code }) => status === 404 || code === 'PROJECT_WORKSPACE_FILE_NOT_FOUND',
    '文件不存在或已变更，请刷新后重试',
  ],
  [
    ({ status, code }) => status === 503 || code === 'PROJECT_WORKSPACE_LIVE_UNAVAILABLE',
    '云电脑离线或读取超时，请确认在线后点刷新',
  ],
  [({ status }) => status === 413, '文件过大，暂不支持在线预览，请下载后查看'],
  [({ status }) => status === 408, '加载超时，请稍后重试'],
]

export function previewLoadErrorText(error: unknown): string {
  if (!(error instanceof ApiError) || error.status === 0) return '文件加载失败，请检查网络后重试'
  const known = TEXTS.find(([fits]) => fits(error))
  if (known) return known[1]
  const reason = messageOf(error, '')
  return reason ? `文件加载失败：${reason}` : '文件加载失败，请稍后重试'
}
