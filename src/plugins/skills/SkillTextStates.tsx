import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'

interface SkillTextStatesProps {
  text: {
    content?: string
    /** Why the text could not be loaded. */
    fault?: string
    retry: () => void
  }
  children: (content: string) => ReactNode
}

/** Shows a skill's text, or a spinner while it is loading, or an error. */
export function SkillTextStates({ text: { content, fault, retry }, children }: SkillTextStatesProps) {
  if (content !== undefined) return children(content)
  return (
    <div className="grid min-h-40 place-content-center justify-items-center gap-3 text-sm text-muted-foreground">
      {fault ? (
        <>
          <p role="alert">{fault}</p>
          <Button variant="outline" size="sm" onClick={retry}>
            重试
          </Button>
        </>
      ) : (
        <Spinner />
      )}
    </div>
  )
}
