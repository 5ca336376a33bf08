import { generateUuid } from './generateUuid'

/**
 * Returns a function that gives each request a key, for requests that may have to be sent again. The same content keeps
 * its key, so that the server doesn't create a second record if it has received the first request. Other content gets a
 * new key.
 */
export function createRequestKey(nameOf: (request: unknown) => string = generateUuid): (request: unknown) => string {
  let last: string | undefined
  let key = ''
  return (request) => {
    const text = JSON.stringify(request)
    if (text !== last) key = nameOf(request)
    last = text
    return key
  }
}
