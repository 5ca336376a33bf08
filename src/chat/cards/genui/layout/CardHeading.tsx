interface CardHeadingProps {
  title?: string
  subtitle?: string
}

/** The title and the subtitle of a card in a reply. */
export const CardHeading = ({ title, subtitle }: CardHeadingProps) => (
  <header>
    <h3 className="font-semibold">{title}</h3>
    {subtitle && <p className="text-xs text-muted-foreground tabular-nums">{subtitle}</p>}
  </header>
)
