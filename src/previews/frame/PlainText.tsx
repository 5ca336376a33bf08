/** A text as it is, with its own lines. */
export const PlainText = ({ text }: { text: string }) => (
  <pre className="font-mono text-sm wrap-anywhere whitespace-pre-wrap">{text}</pre>
)
