/** The error below the fields. Its line is always reserved, so that nothing moves when an error appears. */
export const FormError = ({ text }: { text: string }) => (
  <div className="-my-3 min-h-5 text-xs/5 wrap-anywhere text-destructive">{text && <p role="alert">{text}</p>}</div>
)
