import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

export interface StoredSecret {
  id: string
  prefix: string
  masked: string
  value: string
}

const isTextOrAbsent = (value: unknown): boolean => value === undefined || value === null || typeof value === 'string'

/** Requests the full text of a stored secret. Call it only when the user wants to see the secret. */
export async function fetchSecret(wanted: string): Promise<StoredSecret> {
  const id = wanted.trim()
  if (!id) throw new Error('缺少密钥 id')
  const answer = await apiClient.get<Partial<StoredSecret> | null>(`/ai/secrets/${pathSegment(id)}`)
  const isSound =
    typeof answer?.value === 'string' && answer.value && [answer.id, answer.prefix, answer.masked].every(isTextOrAbsent)
  if (!isSound) throw new Error('密钥响应格式异常')
  return { id: answer.id || id, prefix: answer.prefix ?? '', masked: answer.masked ?? '', value: answer.value! }
}
