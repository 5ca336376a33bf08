import { ApiError } from '@/core/http/ApiError'

/** Another device has changed or deleted the record meanwhile. */
export const isOutdated = (failure: unknown): boolean =>
  failure instanceof ApiError && (failure.status === 409 || failure.status === 404)
