/** A mood is kept by its word. The first six are enough for a quick note. */
export const MOODS: readonly (readonly [string, string])[] = [
  ['开心', '😊'],
  ['平静', '😌'],
  ['思考', '🤔'],
  ['感动', '🥺'],
  ['兴奋', '🤗'],
  ['疲惫', '😴'],
  ['难过', '😢'],
  ['焦虑', '😰'],
]
