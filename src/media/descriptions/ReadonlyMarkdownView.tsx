import { Suspense, type ComponentType } from 'react'

interface ReadonlyMarkdownViewProps {
  content: string
  className?: string
}

/** Texts draw pictures and videos themselves, so what draws them comes from above. */
let View: ComponentType<ReadonlyMarkdownViewProps> = ({ content, className }) => <p className={className}>{content}</p>

export function registerMarkdownView(view: ComponentType<ReadonlyMarkdownViewProps>): void {
  View = view
}

/** What the assistant has written about a picture or a video. */
export const ReadonlyMarkdownView = (props: ReadonlyMarkdownViewProps) => (
  <Suspense>
    <View {...props} />
  </Suspense>
)
