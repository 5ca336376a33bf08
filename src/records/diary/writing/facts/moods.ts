/** The words and emojis of the moods. A diary stores the word. `CreateForm` offers only the first six. */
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
