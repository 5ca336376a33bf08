/** Marks that turn the letters after them: a stranger's "发票\u202Efdp.exe" would read as a PDF. No language needs them. */
const TURNING = /[\u202D\u202E]/g
const MAY_TURN = /[\u202D\u202E]|\\u202[de]/i

const withoutTurning = (_: string, value: unknown): unknown =>
  typeof value === 'string' ? value.replace(TURNING, '') : value

/** What the server says, as JSON; an empty answer is undefined. */
export function parseAnswer(text: string): unknown {
  if (text === '') return undefined
  return MAY_TURN.test(text) ? JSON.parse(text, withoutTurning) : JSON.parse(text)
}
