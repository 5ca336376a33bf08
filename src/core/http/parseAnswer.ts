/**
 * Characters that reverse the text after them: "发票\u202Efdp.exe" would look like the name of a PDF. No language needs
 * them.
 */
const TURNING = /[\u202D\u202E]/g
const MAY_TURN = /[\u202D\u202E]|\\u202[de]/i

const withoutTurning = (_: string, value: unknown): unknown =>
  typeof value === 'string' ? value.replace(TURNING, '') : value

/** Parses a response body as JSON. An empty body is undefined. */
export function parseAnswer(text: string): unknown {
  if (text === '') return undefined
  return MAY_TURN.test(text) ? JSON.parse(text, withoutTurning) : JSON.parse(text)
}
