import type { ReactNode } from 'react'
import { Card, CardHeader } from '@/ui/page/Card'

interface SecurityCardProps {
  id?: string
  title: string
  icon?: ReactNode
  error?: string
  success?: string
  children: ReactNode
}

/** A card for one way to sign in. The result of the last change is shown at the bottom. */
export const SecurityCard = ({ id, title, icon, error, success, children }: SecurityCardProps) => (
  <Card id={id} className="scroll-mt-20">
    <CardHeader>
      <h2 className="flex items-center gap-2 text-base font-semibold">
        {icon}
        {title}
      </h2>
    </CardHeader>
    <div className="grid gap-3">{children}</div>
    <div aria-live="polite">
      {error && <p className="mt-3 text-destructive">{error}</p>}
      {success && <p className="mt-3 text-success">{success}</p>}
    </div>
  </Card>
)
