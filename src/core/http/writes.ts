/**
 * What a write is. Its answer may be lost after it took effect, and only who writes it knows whether it may be sent
 * again; so the clients' own writing verbs are called here alone, and inside `doOnce`, which looks what came of it.
 */
import { unlessPageIsLeft } from '../activity/unlessPageIsLeft'
import { generateUuid } from '../storage/generateUuid'
import { apiClient } from './apiClient'
import { doAgain, startFreshness } from './doOnce'
import { typedApiClient, type TypedOptions, type TypedResult } from './typedApiClient'

type Sending = <T>(address: string, send: () => Promise<T>) => Promise<T>

/** The verbs of both clients. */
const verbs = (by: Sending) => ({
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
  (verb: 'POST' | 'PUT' | 'PATCH' | 'DELETE', by: Sending) =>
  <T>(template: string, options?: TypedOptions): Promise<TypedResult<T>> =>
    by(template + JSON.stringify(options?.params?.path), () => typedApiClient[verb]<T>(template, options))

/** The newest write to each address that still waits for its answer. */
const newest = new Map<string, symbol>()

/** Where several things share one address, a newer write undoes this one only when it is about the same of them. */
const setting = (about: readonly string[] = ['']) =>
  verbs(async (address, send) => {
    const places = about.map((id) => address + id)
    const own = Symbol()
    const isOwn = (place: string) => newest.get(place) === own
    const isFresh = startFreshness()
    places.forEach((place) => newest.set(place, own))
    try {
      // A page that is left breaks its requests. Sent again on the way out, this one may undo what came since.
      return await doAgain(
        () => unlessPageIsLeft(send),
        () => isFresh() && places.every(isOwn),
      )
    } finally {
      places.filter(isOwn).forEach((place) => newest.delete(place))
    }
  })

/**
 * Sets something to what it says: without an answer it is sent once more. Not when a newer one to the same address has
 * begun, which it would undo: on, off, and then the late "on". Nor late, when another device may have written since.
 */
export const sets = { ...setting(), about: setting }

const keyed = (body: object) => ({ ...body, clientId: ('clientId' in body && body.clientId) || generateUuid() })

/** Makes a thing, once: sent again with its `clientId`, the server gives back the one that stands already. */
export const makes = {
  post: async <T>(path: string, body: object, timeoutMs?: number): Promise<T> => {
    const sent = keyed(body)
    return doAgain(() => apiClient.post<T>(path, sent, timeoutMs))
  },
  POST: async <T>(template: string, { body, ...options }: TypedOptions & { body: object }): Promise<TypedResult<T>> => {
    const sent = { ...options, body: keyed(body) }
    return doAgain(() => typedApiClient.POST<T>(template, sent))
  },
}

/** Only asks for something: without an answer there is none, and to say so is true. */
export const asks = verbs((_, send) => send())

/** Is sent again by a queue, or by the next visit; before a press of the user it would tell a lost answer as a failure. */
export const kept = asks
