/** Splits a text into its clauses, without punctuation. */
export const splitClauses = (text: string): string[] =>
  text
    .split(/[，,。！!；;?？\n]+|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u)
    .map((clause) => clause.trim())
    .filter(Boolean)
