import { CircleQuestionMark, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

interface GoalSectionProps {
  icon: LucideIcon
  title: string
  /** Shown right after the title. */
  badge?: ReactNode
  actions?: ReactNode
  /** An explanation that can be opened. `label` is the name of its button. */
  help?: { label: string; term: string; text: string }
  children: ReactNode
}

export function GoalSection({ icon: Icon, title, badge, actions, help, children }: GoalSectionProps) {
  const [isHelpOpen, setHelpOpen] = useState(false)
  return (
    <section aria-label={title} className="border-t border-border py-4 tablet:py-5">
      <div className="flex min-h-control-sm flex-wrap items-center gap-2">
        <Icon size={20} aria-hidden className="shrink-0 text-muted-foreground" />
        <h3 className="text-base font-semibold whitespace-nowrap">{title}</h3>
        {badge}
        <span className="ml-auto flex items-center gap-2">
          {actions}
          {help && (
            <HeaderIconButton
              ariaLabel={help.label}
              title={help.label}
              onClick={() => setHelpOpen(!isHelpOpen)}
              className="-mr-2 text-muted-foreground"
            >
              <CircleQuestionMark />
            </HeaderIconButton>
          )}
        </span>
      </div>
      {help && isHelpOpen && (
        <p className="mt-2 rounded-inner bg-fill px-3 py-2 text-sm text-muted-foreground">
          <b className="font-semibold text-foreground">{help.term}</b>
          {help.text}
        </p>
      )}
      {children}
    </section>
  )
}
