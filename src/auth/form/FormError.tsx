/** What went wrong, above the button that tries again. */
export const FormError = ({ text }: { text: string }) =>
  text ? (
    <p role="alert" className="rounded-control bg-destructive-soft px-3 py-2.5 text-sm wrap-anywhere text-destructive">
      {text}
    </p>
  ) : null
