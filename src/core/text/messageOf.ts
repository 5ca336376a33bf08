/** Browsers and gateways speak of their own troubles in English: "Failed to fetch", "HTTP error! status: 502". */
const CHINESE = /\p{Script=Han}/u

/** What a failure says to the user, else the given words. Logs take `failureText`. */
export const messageOf = (failure: unknown, otherwise: string): string =>
  failure instanceof Error && CHINESE.test(failure.message) ? failure.message : otherwise
