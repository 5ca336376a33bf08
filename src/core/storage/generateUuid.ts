/** A version 4 UUID. Pages without https have no `crypto.randomUUID`, so there it is created from random numbers. */
export function generateUuid(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  const digits = crypto.getRandomValues(new Uint8Array(36))
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place, at: number) => {
    const random = digits[at]! & 15
    return (place === 'x' ? random : (random & 3) | 8).toString(16)
  })
}
