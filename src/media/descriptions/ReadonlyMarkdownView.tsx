import { Suspense, type ComponentType } from 'react'

interface ReadonlyMarkdownViewProps {
  content: string
  className?: string
}

/**
 * Shows markdown. The real renderer is registered at start-up: it imports this folder's pictures and videos, so
 * importing it here would be circular.
 */
let View: ComponentType<ReadonlyMarkdownViewProps> = ({ content, className }) => <p className={className}>{content}</p>

export function registerMarkdownView(view: ComponentType<ReadonlyMarkdownViewProps>): void {
  View = view
}

/** Shows the assistant's description of a picture or video. */
export const ReadonlyMarkdownView = (props: ReadonlyMarkdownViewProps) => (
  <Suspense>
    <View {...props} />
  </Suspense>
)
