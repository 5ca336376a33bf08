/**
 * Only Chinese messages are written for users. Browsers and gateways have English ones, such as "Failed to fetch" and
 * "HTTP error! status: 502".
 */
const CHINESE = /\p{Script=Han}/u

/** The message of an error for the user, or `otherwise` if it has none. For logs use `failureText`. */
export const messageOf = (failure: unknown, otherwise: string): string =>
  failure instanceof Error && CHINESE.test(failure.message) ? failure.message : otherwise
