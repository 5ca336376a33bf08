import { generateUuid } from './generateUuid'

/**
 * Names a request that may have to be sent again: the same words keep their name, so that a server that took them
 * already makes no second record. Other words are another request, and must not be answered with the first.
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
