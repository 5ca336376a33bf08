/** Characters that reverse the text after them: "发票\u202Efdp.exe" would look like a PDF. No language needs them. */
const BIDI_OVERRIDES = /[\u202D\u202E]/g
const HAS_BIDI_OVERRIDE = /[\u202D\u202E]|\\u202[de]/i

const removeBidiOverrides = (_: string, value: unknown): unknown =>
  typeof value === 'string' ? value.replace(BIDI_OVERRIDES, '') : value

/** Parses a response body as JSON. An empty body is undefined. */
export function parseAnswer(text: string): unknown {
  if (text === '') return undefined
  return HAS_BIDI_OVERRIDE.test(text) ? JSON.parse(text, removeBidiOverrides) : JSON.parse(text)
}
