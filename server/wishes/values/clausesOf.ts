/** The clauses of a sentence, without marks. */
export const clausesOf = (text: string): string[] =>
  text
    .split(/[，,。！!；;?？\n]+|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u)
    .map((clause) => clause.trim())
    .filter(Boolean)
