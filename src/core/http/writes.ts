/**
 * A write may have worked although its response was lost. Only the caller knows whether the write may be sent again, so
 * the caller chooses `sets`, `creates`, `queries` or `queued`. Only code that handles a lost response itself, for
 * example with `writeOnce`, calls the write methods of the clients directly.
 */
import { ignorePageLeaveErrors } from '../activity/ignorePageLeaveErrors'
import { generateUuid } from '../storage/generateUuid'
import { apiClient } from './apiClient'
import { typedApiClient, type TypedOptions, type TypedResult } from './typedApiClient'
import { writeWithRetry, startRetryWindow } from './writeOnce'

type Send = <T>(address: string, send: () => Promise<T>) => Promise<T>

/** The write methods of `apiClient` (`post`) and `typedApiClient` (`POST`). */
const verbs = (by: Send) => ({
  post: <T>(path: string, body?: unknown, timeoutMs?: number) =>
    by(path, () => apiClient.post<T>(path, body, timeoutMs)),
  put: <T>(path: string, body?: unknown, timeoutMs?: number) => by(path, () => apiClient.put<T>(path, body, timeoutMs)),
  patch: <T>(path: string, body?: unknown) => by(path, () => apiClient.patch<T>(path, body)),
  delete: <T>(path: string, timeoutMs?: number) => by(path, () => apiClient.delete<T>(path, timeoutMs)),
  POST: typed('POST', by),
  PUT: typed('PUT', by),
  PATCH: typed('PATCH', by),
  DELETE: typed('DELETE', by),
})

const typed =
  (verb: 'POST' | 'PUT' | 'PATCH' | 'DELETE', by: Send) =>
  <T>(template: string, options?: TypedOptions): Promise<TypedResult<T>> =>
    by(template + JSON.stringify(options?.params?.path), () => typedApiClient[verb]<T>(template, options))

/** The newest running write of each URL. */
const newest = new Map<string, symbol>()

/**
 * Sends a write again only if no newer write to the same URL has started, because the retry would undo the newer one.
 * If several records share one URL, `about` has the ids of the records that the write changes. Moving one file, for
 * example, then doesn't prevent the retry for another file.
 */
const setting = (about: readonly string[] = ['']) =>
  verbs(async (address, send) => {
    const places = about.map((id) => address + id)
    const own = Symbol()
    const isOwn = (place: string) => newest.get(place) === own
    const isFresh = startRetryWindow()
    places.forEach((place) => newest.set(place, own))
    try {
      // When the user leaves the page, its requests are aborted. They must not be sent again then, because this could
      // undo a newer change.
      return await writeWithRetry(
        () => ignorePageLeaveErrors(send),
        () => isFresh() && places.every(isOwn),
      )
    } finally {
      places.filter(isOwn).forEach((place) => newest.delete(place))
    }
  })

/**
 * For writes that set a value. If no response arrives, they are sent once more, but only within ten seconds, because
 * another device may change the value later. They are also not sent again after a newer write to the same URL has
 * started, because the retry would undo the newer one.
 */
export const sets = { ...setting(), about: setting }

const withClientId = (body: object) => ({ ...body, clientId: ('clientId' in body && body.clientId) || generateUuid() })

/**
 * For writes that create a record. If no response arrives, they are sent once more with the same `clientId`, and the
 * server returns the record that it has already created.
 */
export const creates = {
  post: async <T>(path: string, body: object, timeoutMs?: number): Promise<T> => {
    const sent = withClientId(body)
    return writeWithRetry(() => apiClient.post<T>(path, sent, timeoutMs))
  },
  POST: async <T>(template: string, { body, ...options }: TypedOptions & { body: object }): Promise<TypedResult<T>> => {
    const sent = { ...options, body: withClientId(body) }
    return writeWithRetry(() => typedApiClient.POST<T>(template, sent))
  },
}

/**
 * For requests that are only sent for their response, such as a search. Without a response it is correct to report them
 * as failed.
 */
export const queries = verbs((_, send) => send())

/**
 * For writes that a queue sends again, or that the app repeats at the next visit. Don't use it for an action of the
 * user: if only the response was lost, the app would say that the action has failed.
 */
export const queued = queries
