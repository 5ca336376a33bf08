import { ApiError } from './ApiError'

/**
 * An id as one segment of a path. Ids come from links too, and one like "trash/empty" or ".."
 * would turn the request into another.
 */
export function pathSegment(id: string | number): string {
  const text = String(id)
  if (text === '' || text === '.' || text === '..')
    throw new ApiError('无效的记录编号', 400, 'Bad Request', 'INVALID_ID')
  return encodeURIComponent(text)
}
