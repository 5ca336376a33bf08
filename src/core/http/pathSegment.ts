import { ApiError } from './ApiError'

/**
 * Encodes an id as one segment of a path. Ids can come from links, and one like "trash/empty" or ".." would otherwise
 * call another endpoint.
 */
export function pathSegment(id: string | number): string {
  const text = String(id)
  if (text === '' || text === '.' || text === '..')
    throw new ApiError('无效的记录编号', 400, 'Bad Request', 'INVALID_ID')
  return encodeURIComponent(text)
}
